#pragma once

#include "settings/action_settings.h"
#include "texts/text.h"

namespace vardex {

/// What only some kinds of destinations have.
enum class DestinationPart : unsigned {
    Target = 1 << 0,  ///< a path, an address or a command that the user writes
    Browse = 1 << 1,
    Interval = 1 << 2,
    Video = 1 << 3,
    Encoders = 1 << 4,
    Ftp = 1 << 5,
    Http = 1 << 6,
    Archive = 1 << 7,  ///< the choice whether its pictures go into the archive as well
    Streaming = 1 << 8,
    Attach = 1 << 9,
    MotionEnd = 1 << 10,  ///< the last picture of a motion may be left out
    Marks = 1 << 11,
    Image = 1 << 12,
    Test = 1 << 13,
};

/// What the editor shows for one kind of destination.
struct DestinationForm {
    Name kind;
    const Text* targetLabel;  ///< null: no target can be seen
    unsigned parts;

    bool has(DestinationPart part) const { return parts & static_cast<unsigned>(part); }

    /// An unknown kind has only a name.
    static const DestinationForm& of(const String& kind);
};

}  // namespace vardex
