#pragma once

#include "settings/destination_settings.h"

namespace vardex {

namespace Keys {
inline constexpr Key splitLength{u"splitLength"};
inline constexpr Key frameRate{u"frameRate"};
inline constexpr Key soundSource{u"soundSource"};
inline constexpr Key keepMotions{u"keepMotions"};
}  // namespace Keys

/// How a destination records video from the pictures that it gets: another view of the same
/// element.
class RecordingSettings : public ElementOf<Elements::destination> {
public:
    using ElementOf::ElementOf;
    // Some of the file lengths to choose from.
    static constexpr std::int32_t kHalfAnHour = 5;
    static constexpr std::int32_t kLongestFile = 17;  ///< 12 hours
    /// Index of the choice of file lengths.
    std::int32_t splitLength() const { return number(Keys::splitLength); }
    void setSplitLength(std::int32_t value) { setNumber(Keys::splitLength, value); }
    /// Frames per second; 0 means 10.
    std::int32_t frameRate() const { return number(Keys::frameRate); }
    void setFrameRate(std::int32_t value) { setNumber(Keys::frameRate, value); }
    /// Name of a sound input; empty: no sound.
    String soundSource() const { return attribute(Keys::soundSource); }
    void setSoundSource(const String& value) { setAttribute(Keys::soundSource, value); }
    /// One file for many motions, with pauses, instead of one file each.
    bool keepMotions() const { return flag(Keys::keepMotions); }
    void setKeepMotions(bool value) { setFlag(Keys::keepMotions, value); }
};

}  // namespace vardex
