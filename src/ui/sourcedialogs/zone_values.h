#pragma once

#include <cstdint>

/// How sliders, lists and bars stand for what a motion zone stores and shows.
namespace vardex {

/// Each second up to a minute, then each minute up to a quarter of an hour.
constexpr int kLastHoldPosition = 73;
int holdSeconds(int position);
int holdPosition(int seconds);

/// By the choice of a list; 10 seconds for one that is not there.
int absenceSeconds(int choice);
/// The longest choice that is not longer; 10 seconds when there is none.
int absenceChoice(int seconds);

/// What the bar for the strength of motion shows: it rises and falls far at once, and a little only
/// once a second, so that one can read it.
class MotionLevel {
public:
    int step(int level, std::int64_t nowMs);

private:
    int shown_ = 0;
    std::int64_t refreshed_ = 0;
};

}  // namespace vardex
