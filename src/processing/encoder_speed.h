#pragma once

namespace vardex {

/// Chooses how hard a video encoder tries, so that it keeps up with its source: from level 0, the
/// best, to the fastest.
class EncoderSpeed {
public:
    /// Begins with the fastest, so that the first pictures of a recording are not late.
    explicit EncoderSpeed(int fastest) : fastest_(fastest), level_(fastest) {}
    int level() const { return level_; }

    /// `busyMs` went into a picture that is shown for `shownMs`. True when the level changed.
    bool step(double busyMs, double shownMs);

private:
    const int fastest_;
    int level_;
    double busyMs_ = 0, shownMs_ = 0;  ///< since the level was last thought over
};

}  // namespace vardex
