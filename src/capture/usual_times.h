#pragma once

#include <optional>

#include "frame/video_frame.h"

namespace vardex {

/// Decides when a source takes its pictures. If they are rare, they have usual times, such as noon
/// each day. Neither a picture that comes late nor one that is taken in between, because somebody
/// looks or settings have changed, moves these times. Times are ticks in milliseconds.
class UsualTimes {
public:
    /// Another interval begins immediately.
    void setInterval(Milliseconds interval);
    Milliseconds interval() const { return interval_; }
    /// Whether pictures are so far apart that they have usual times.
    bool areRare() const { return interval_ > kRare; }

    /// The source was off. The next time stays, unless it has passed.
    void resume(std::int64_t now);
    /// To be called before each try.
    void ask(std::int64_t now);
    /// The picture has come. Says in the frame how late it is, or that it was taken in between, and
    /// whether it ends a gap.
    void take(VideoFrame& frame);
    /// No picture has come.
    void fail() {
        if (failures_++ == 0) failingSince_ = asked_;
    }

    /// When the next picture is due.
    std::int64_t next() const { return areRare() ? *due_ : asked_ + interval_.count(); }
    /// How long to wait after failures: the source tries again soon, but ever less often.
    Milliseconds pauseAfterFailure(std::int64_t now) const;

private:
    static constexpr Milliseconds kRare{1000};

    Milliseconds interval_{0};
    std::int64_t asked_ = 0;
    std::optional<std::int64_t> due_;
    int failures_ = 0;  ///< since the last picture
    std::int64_t failingSince_ = 0;
};

/// How long to wait after so many failures in a row.
Milliseconds pauseAfterFailures(int failures, Milliseconds interval);
/// When the next picture is due, though the one of that tick came late: such as at noon each day.
/// `first`: when that one was due.
std::int64_t usualTimeAfter(std::int64_t tick, std::int64_t first, Milliseconds interval);

}  // namespace vardex
