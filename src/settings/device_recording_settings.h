#pragma once

#include "settings/destination_settings.h"

namespace vardex {

namespace Keys {
inline constexpr Key captureFolder{u"captureFolder"};
inline constexpr Key audioCompressor{u"audioCompressor"};
inline constexpr Key videoCompressor{u"videoCompressor"};
}  // namespace Keys

/// How a destination has a device record its own pictures and sound: another view of the same
/// element.
class DeviceRecordingSettings : public ElementOf<Elements::destination> {
public:
    using ElementOf::ElementOf;
    /// Folder of recordings that the schedule starts.
    String captureFolder() const { return attribute(Keys::captureFolder); }
    void setCaptureFolder(const String& value) { setAttribute(Keys::captureFolder, value); }
    String audioCompressor() const { return attribute(Keys::audioCompressor); }
    void setAudioCompressor(const String& value) { setAttribute(Keys::audioCompressor, value); }
    String videoCompressor() const { return attribute(Keys::videoCompressor); }
    void setVideoCompressor(const String& value) { setAttribute(Keys::videoCompressor, value); }
};

}  // namespace vardex
