#include "processing/recording_pace.h"

namespace vardex {

std::int64_t RecordingPace::framesPassed(std::int64_t tick) const {
    // To the nearest frame, so that a source of the same rate may be a little early or late.
    return (positionMs(tick) * framesPerSecond_ + 500) / 1000 - openFrame_;
}

std::int64_t RecordingPace::nextFrameTick() const {
    const std::int64_t position =
        ((openFrame_ + 1) * 1000 - 500 + framesPerSecond_ - 1) / framesPerSecond_;
    return beginTick_ + position - recordedMs_;
}

}  // namespace vardex
