#pragma once

#include "runtime/text.h"

namespace vardex {

/// What a player finds in a recording when it plays all of it.
struct MediaProbe {
    bool playsToTheEnd = false;
    std::int64_t lengthMs = 0;  ///< as the file says
    int pictures = 0;
    std::int64_t picturesEndMs = 0, soundEndMs = 0;  ///< where each track ends; 0: none

    static MediaProbe of(const String& path);
};

}  // namespace vardex
