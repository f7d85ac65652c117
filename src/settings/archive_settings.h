#pragma once

#include "runtime/settings.h"

namespace vardex {

namespace Elements {
inline constexpr Name main{u"Main"};
}  // namespace Elements

namespace Keys {
inline constexpr Key minFreeMb{u"minFreeMb"};
inline constexpr Key maxAge{u"maxAge"};
inline constexpr Key maxAgeUnitHours{u"maxAgeUnitHours"};
inline constexpr Key maxAgeOn{u"maxAgeOn"};
inline constexpr Key maxMinutes{u"maxMinutes"};
}  // namespace Keys

/// The archive. A new element stays empty: its defaults mean "keep everything".
class ArchiveSettings : public Kind<Elements::main> {
public:
    using Kind::Kind;
    /// Root of the archive; empty: the default one.
    String path() const { return attribute(Keys::path); }
    void setPath(const String& value) { setAttribute(Keys::path, value); }
    std::uint32_t archiveMinFreeMb() const { return toUnsigned(attribute(Keys::minFreeMb)); }
    void setArchiveMinFreeMb(std::uint32_t value) { setNumber(Keys::minFreeMb, value); }
    std::uint32_t archiveMaxAge() const { return toUnsigned(attribute(Keys::maxAge)); }
    void setArchiveMaxAge(std::uint32_t value) { setNumber(Keys::maxAge, value); }
    /// 0, 1, 24, 720 or 8640.
    std::uint32_t archiveMaxAgeUnitHours() const {
        return toUnsigned(attribute(Keys::maxAgeUnitHours));
    }
    void setArchiveMaxAgeUnitHours(std::uint32_t value) { setNumber(Keys::maxAgeUnitHours, value); }
    bool archiveMaxAgeEnabled() const { return flag(Keys::maxAgeOn); }
    void setArchiveMaxAgeEnabled(bool value) { setFlag(Keys::maxAgeOn, value); }
    /// Longest device recording; see captureFileMinutes().
    String captureFileMinutesText() const { return attribute(Keys::maxMinutes); }
    void setCaptureFileMinutesText(const String& value) { setAttribute(Keys::maxMinutes, value); }
    /// 240 when the text is empty.
    std::uint32_t captureFileMinutes() const { return toUnsigned(captureFileMinutesText(), 240); }
};

}  // namespace vardex
