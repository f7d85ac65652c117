#pragma once

#include "settings/destination_settings.h"

namespace vardex {

namespace Keys {
inline constexpr Key mjpeg{u"mjpeg", FlagForm::Letter};
inline constexpr Key ftpActive{u"ftpActive", FlagForm::Letter};
inline constexpr Key ftpLogin{u"ftpLogin"};
inline constexpr Key ftpPassword{u"ftpPassword"};
inline constexpr Key httpFile{u"httpFile"};
inline constexpr Key httpField{u"httpField"};
}  // namespace Keys

/// How a destination uploads its pictures, or offers them to browsers: another view of the same
/// element.
class UploadSettings : public ElementOf<Elements::destination> {
public:
    using ElementOf::ElementOf;
    /// Web picture: browsers get it as a live stream.
    bool mjpeg() const { return flag(Keys::mjpeg); }
    void setMjpeg(bool value) { setFlag(Keys::mjpeg, value); }
    bool ftpActive() const { return flag(Keys::ftpActive); }
    String ftpLogin() const { return attribute(Keys::ftpLogin); }
    void setFtpLogin(const String& value) { setAttribute(Keys::ftpLogin, value); }
    String ftpPassword() const { return attribute(Keys::ftpPassword); }
    void setFtpPassword(const String& value) { setAttribute(Keys::ftpPassword, value); }
    String httpFile() const { return attribute(Keys::httpFile); }
    void setHttpFile(const String& value) { setAttribute(Keys::httpFile, value); }
    String httpField() const { return attribute(Keys::httpField); }
    void setHttpField(const String& value) { setAttribute(Keys::httpField, value); }
};

}  // namespace vardex
