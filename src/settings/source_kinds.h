#pragma once

#include <cstdint>

#include "runtime/settings.h"

namespace vardex {

namespace SourceKinds {
inline constexpr Name device{u"device"};
inline constexpr Name deviceInput{u"device-input"};
inline constexpr Name deviceLegacy{u"device-legacy"};
inline constexpr Name deviceStill{u"device-still"};
inline constexpr Name file{u"file"};
inline constexpr Name network{u"network"};
inline constexpr Name networkFound{u"network-found"};
inline constexpr Name networkModel{u"network-model"};
inline constexpr Name networkRotation{u"network-rotation"};
inline constexpr Name plugin{u"plugin"};
inline constexpr Name screen{u"screen"};
}  // namespace SourceKinds

/// How one kind of source differs from the others: a row for each in source_kinds.cpp. What people
/// read about it stands in texts/source_kinds.h.
struct SourceKind {
    /// Where people say what its pictures are taken from. Of a whole list they choose nothing.
    enum class From { Nothing, List, WholeList, PictureFile, CameraAddress };
    /// Whether another source may capture the same. `Kept`: only when it does so already.
    enum class Same { Refused, Kept, Allowed };
    /// Who says how often it takes a picture: the source itself, or people, who choose from
    /// CaptureRates or enter milliseconds.
    enum class Pace { Own, Chosen, Milliseconds };

    Name name;
    From from;
    const Key* captured;  ///< the setting that says what, and may not be empty; null: it has none
    Same same;
    Pace pace;
    std::uint32_t usualMs;  ///< its interval at first; 0: what people chose last, or every second

    /// An unknown kind has an empty name.
    static const SourceKind& of(const String& kind);
};

}  // namespace vardex
