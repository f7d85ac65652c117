#pragma once

#include <memory>

#include "runtime/text.h"

namespace vardex {

/// Whether a microphone is heard through the loudspeakers of its own sound card. Recording from it
/// is another matter and not touched.
struct MicMonitor {
    virtual ~MicMonitor() = default;
    /// By a label of SoundCapture. True also when the card has no such switch.
    virtual bool isMuted(const String& microphone) = 0;
    virtual bool setMuted(const String& microphone, bool muted) = 0;
};

std::unique_ptr<MicMonitor> makeMicMonitor();

}  // namespace vardex
