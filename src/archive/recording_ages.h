#pragma once

#include <cstdint>
#include <optional>

#include "runtime/text.h"

namespace vardex {

class KeyStore;

/// How old recordings are. While that is in doubt, they do not age: on the day after more than a
/// week without the program, after the clock was set, and in an archive that is new here. Each
/// archive has a state of its own. Times are in seconds since 1970, UTC.
///
/// Nothing shorter than half an hour counts. So when the power comes back for some minutes only
/// after such a week, ages still stand at its beginning, and a clock that is set right after the
/// start belongs to the pause before it.
class RecordingAges {
public:
    /// `keys` keeps the state over a restart. It must outlive this object.
    explicit RecordingAges(KeyStore* keys = nullptr) : keys_(keys) {}

    /// For people: the program did not run, or the clock was set, from one time to another.
    struct News {
        std::int64_t from = 0, to = 0;
    };
    /// To be called every minute or so while the archive is there. `archive` tells it from others.
    /// The ticks are those of tickMsWithSleep().
    std::optional<News> step(std::int64_t clock, std::int64_t ticksMs, const String& archive);
    /// To be called if the archive is new, but holds nothing from before.
    void trust() {
        state_.until = 0;
        store();
    }
    /// To be called when the program was asked to end. The next step begins a new run.
    void end();

    bool isInDoubt(std::int64_t clock) const { return clock < state_.until; }
    /// The time from which ages are counted; 0 if the archive is new here.
    std::int64_t now(std::int64_t clock) const {
        return isInDoubt(clock) ? state_.standsAt : clock;
    }
    /// When the doubt ends.
    std::int64_t doubtEnd() const { return state_.until; }

private:
    struct State {
        std::int64_t lastRun = 0;
        std::int64_t standsAt = 0, until = 0;  ///< ages stand still
    };
    String key() const;
    void load();
    void store() const;
    bool isFresh() const;
    bool isPauseUsual(std::int64_t clock) const;
    bool counts(std::int64_t clock) const;
    bool doubt(std::int64_t from, std::int64_t to, std::int64_t standsAt);

    KeyStore* const keys_;
    String archive_;
    State state_;
    std::int64_t clock_ = 0, ticksMs_ = 0;  ///< of the last step; 0: none yet
    // The pause before this run:
    State atStart_;
    std::int64_t pausedAt_ = 0, startedMs_ = 0;
};

}  // namespace vardex
