#include "archive/recording_ages.h"

#include <algorithm>
#include <cstdlib>
#include <utility>

#include "runtime/key_store.h"

namespace vardex {

namespace {

constexpr std::int64_t kHour = 3600, kDay = 24 * kHour, kWeek = 7 * kDay;
/// Neither a run of the program, nor a pause worth telling, nor a clock that was set.
constexpr std::int64_t kShort = kHour / 2;
/// Each change of the state is written to the disk.
constexpr std::int64_t kStoreEvery = 600;

const String kKey = u"recording-ages"_s;

}  // namespace

std::optional<RecordingAges::News> RecordingAges::step(std::int64_t clock, std::int64_t ticksMs,
                                                       const String& archive) {
    if (archive != archive_) end();
    archive_ = archive;
    const std::int64_t before = clock_, passed = (ticksMs - ticksMs_) / 1000;
    clock_ = clock;
    ticksMs_ = ticksMs;
    const bool isFirst = before == 0, hasSlept = !isFirst && passed > kShort;
    const bool wasSet = !isFirst && std::abs(clock - before - passed) >= kShort;
    if (isFirst) load();
    if (isFirst || hasSlept) {
        startedMs_ = ticksMs;
        pausedAt_ = hasSlept ? before : state_.lastRun;
        atStart_ = state_;
    }

    std::optional<News> news;
    if (isFirst || hasSlept || (wasSet && isFresh())) {
        state_ = atStart_;  // the pause is judged again
        // A new archive had no pause, and is no news unless the clock was set.
        const std::int64_t from = pausedAt_ > 0 ? pausedAt_ : before;
        if (!isPauseUsual(clock) && doubt(pausedAt_, clock, pausedAt_) && from > 0)
            news = News{from, clock};
    } else if (wasSet && doubt(before, clock, now(before))) {
        news = News{before, clock};
    }
    state_.until = std::min(state_.until, clock + kDay);  // however far ahead the clock was
    if (counts(clock) && std::abs(clock - state_.lastRun) >= kStoreEvery) state_.lastRun = clock;
    store();
    return news;
}

void RecordingAges::end() {
    const std::int64_t clock = std::exchange(clock_, 0);
    if (clock == 0 || !counts(clock)) return;
    state_.lastRun = clock;
    store();
}

bool RecordingAges::isFresh() const { return ticksMs_ - startedMs_ < kShort * 1000; }

bool RecordingAges::isPauseUsual(std::int64_t clock) const {
    const std::int64_t length = clock - pausedAt_;
    return length > -kShort && length <= kWeek;
}

/// Whether this run ends the pause before it. Before the very first one there was none. If all runs
/// are short, one ends it after two weeks, or nothing would ever be old.
bool RecordingAges::counts(std::int64_t clock) const {
    return !isFresh() || isPauseUsual(clock) || atStart_.until == 0 ||
           atStart_.until - atStart_.lastRun > 2 * kWeek;
}

/// From now on ages stand for a day. False if that is no news: some seconds, or still the same
/// doubt.
bool RecordingAges::doubt(std::int64_t from, std::int64_t to, std::int64_t standsAt) {
    if (isInDoubt(from) && isInDoubt(to)) return false;
    state_.standsAt = std::min(standsAt, to);
    state_.until = to + kDay;
    return std::abs(to - from) >= kShort;
}

String RecordingAges::key() const { return kKey + u' ' + archive_; }

void RecordingAges::load() {
    ByteString text = keys_ ? keys_->get(key()) : ByteString();
    if (keys_ && text.isEmpty()) {
        text = keys_->get(kKey);  // of an earlier version, which knew one archive
        keys_->erase(kKey);
    }
    QList<ByteString> parts = text.trimmed().split(' ');
    if (parts.size() == 4) parts.remove(1);  // an earlier version also wrote how it had ended
    const auto number = [&](int index) { return parts.value(index).toLongLong(); };
    state_ = {number(0), number(1), number(2)};
}

void RecordingAges::store() const {
    if (!keys_) return;
    ByteString text;
    for (const qlonglong number : {state_.lastRun, state_.standsAt, state_.until})
        text += ByteString::number(number) + ' ';
    if (text != keys_->get(key())) keys_->put(key(), text);
}

}  // namespace vardex
