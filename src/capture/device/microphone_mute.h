#pragma once

#include "platform/mic_monitor.h"

namespace vardex {

/// Keeps a source's microphone out of the loudspeakers while the source wants that, and gives it
/// back as it was: a microphone that somebody else had muted stays so.
class MicrophoneMute {
public:
    explicit MicrophoneMute(std::shared_ptr<MicMonitor> monitor) : monitor_(std::move(monitor)) {}
    ~MicrophoneMute() { restore(); }

    /// The device was opened anew, which may have switched its sound on.
    void repeat();
    /// An empty name: none is to be quiet.
    void apply(const String& microphone);
    void restore() { apply({}); }

private:
    std::shared_ptr<MicMonitor> monitor_;
    String wanted_;
    bool mutedHere_ = false;
};

}  // namespace vardex
