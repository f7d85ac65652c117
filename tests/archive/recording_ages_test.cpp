#include "archive/recording_ages.h"

#include <gtest/gtest.h>

#include <functional>
#include <vector>

#include "archive/cleanup_plan.h"
#include "runtime/key_store.h"

namespace vardex {
namespace {

constexpr std::int64_t kMinute = 60, kHour = 3600, kDay = 24 * kHour;
/// A Monday, 00:00.
constexpr std::int64_t kBegin = 1'767'571'200;

/// A computer that records all the time while it runs, and deletes by age.
class Computer {
public:
    explicit Computer(std::int64_t days) : limit(days * kDay) {}

    void run(std::int64_t seconds) {
        for (const std::int64_t end = truth + seconds; truth < end; truth += kMinute) {
            ticks += kMinute;
            if (!ages) ages.emplace(&keys);
            const auto news = ages->step(clock(), ticks * 1000, archive);
            isTold = isTold || news.has_value();
            if (truth % (10 * kMinute) != 0) continue;
            recordings.push_back({truth, clock()});
            std::erase_if(recordings, [this](const Recording& recording) {
                return recording.written < ages->now(clock()) - limit;
            });
        }
    }
    void runUntil(std::int64_t day, std::int64_t hour) {
        run(kBegin + day * kDay + hour * kHour - truth);
    }
    void switchOff() {
        ages->end();
        cutPower();
    }
    void cutPower() {
        ages.reset();
        ticks = 0;
    }
    /// Off or asleep until then.
    void restUntil(std::int64_t day, std::int64_t hour) {
        const std::int64_t next = kBegin + day * kDay + hour * kHour;
        if (ages) ticks += next - truth;
        if (!ages && !hasClock) ahead = truth - next;
        truth = next;
        if (ages || hasClock) return;
        run(kMinute);
        ahead = 0;  // a server has told it the time
    }
    std::int64_t clock() const { return truth + ahead; }

    std::int64_t oldestAge() const {
        return recordings.empty() ? 0 : truth - recordings.front().made;
    }
    /// Whether all that is young enough at this time is still there.
    bool hasAllSince(std::int64_t time) const {
        return !recordings.empty() &&
               recordings.front().made <= std::max(time, first) + 10 * kMinute;
    }

    struct Recording {
        std::int64_t made, written;  ///< the true time, and that of the clock
    };
    const std::int64_t limit, first = kBegin;
    std::int64_t truth = kBegin, ticks = 0, ahead = 0;
    bool hasClock = true, isTold = false;
    std::vector<Recording> recordings;
    String archive = u"a"_s;
    KeyStore keys;
    std::optional<RecordingAges> ages;
};

TEST(RecordingAges, PausesOfUpToAWeekChangeNothing) {
    using Off = void (Computer::*)();
    struct Week {
        const char* what;
        std::vector<int> days;  ///< on which it runs
        int from, until;
        Off end;  ///< null: it sleeps
    };
    const Off off = &Computer::switchOff, cut = &Computer::cutPower;
    const Week weeks[] = {
        {"off at night", {0, 1, 2, 3, 4, 5, 6}, 7, 23, off},
        {"an office", {0, 1, 2, 3, 4}, 8, 18, off},
        {"closed on Sundays", {0, 1, 2, 3, 4, 5}, 9, 20, off},
        {"one hour a day", {0, 1, 2, 3, 4, 5, 6}, 12, 14, off},
        {"a laptop", {0, 1, 2, 3, 4}, 8, 18, nullptr},
        {"off at the wall socket", {0, 1, 2, 3, 4, 5, 6}, 8, 18, cut},
    };
    for (const std::int64_t limit : {1, 3, 7})
        for (const bool hasClock : {true, false})
            for (const Week& week : weeks) {
                Computer computer(limit);
                computer.hasClock = hasClock;
                computer.run(10 * kMinute);  // the very first start
                computer.switchOff();
                for (int day = 1; day < 40; ++day) {
                    if (std::ranges::count(week.days, day % 7) == 0) continue;
                    computer.restUntil(day, week.from);
                    computer.run(kHour);
                    EXPECT_LE(computer.oldestAge(), computer.limit + kHour)
                        << week.what << ", limit " << limit << ", day " << day << hasClock;
                    computer.runUntil(day, week.until);
                    if (week.end) (computer.*week.end)();
                }
                EXPECT_FALSE(computer.isTold) << week.what;
            }
}

/// A new installation, or the disk of another computer.
TEST(RecordingAges, AnArchiveThatIsNewHereDoesNotAgeForADay) {
    for (const std::int64_t minutes : {3, 60, 600})
        for (const auto end : {&Computer::switchOff, &Computer::cutPower}) {
            SCOPED_TRACE(minutes);
            Computer computer(1);
            const std::int64_t old = kBegin - 30 * kDay;
            computer.recordings.push_back({old, old});
            computer.run(minutes * kMinute);
            (computer.*end)();
            computer.restUntil(0, 23);
            computer.run(minutes == 600 ? 50 * kMinute : minutes * kMinute);
            EXPECT_EQ(computer.recordings.front().made, old);
            (computer.*end)();
            computer.restUntil(1, 1);
            computer.run(minutes * kMinute);
            EXPECT_GT(computer.recordings.front().made, old) << "the day counts by the clock";
        }
}

TEST(RecordingAges, RecordingsAlsoAgeIfItRunsOnlyForMinutes) {
    Computer computer(1);
    for (int day = 0; day < 100; day += 8) {
        computer.restUntil(day, 20);
        computer.run(20 * kMinute);
        computer.cutPower();
        EXPECT_LE(computer.oldestAge(), 25 * kDay) << day;
    }
}

TEST(RecordingAges, EachArchiveHasItsOwn) {
    const String home = u"home"_s, summer = u"summer"_s;
    KeyStore keys;
    keys.put(u"recording-ages"_s, ByteString::number(kBegin - kHour) + " 1 0 1");
    RecordingAges ages(&keys);
    std::int64_t clock = kBegin;
    const auto look = [&](const String& archive, std::int64_t seconds) {
        clock += seconds;
        return ages.step(clock, clock * 1000, archive);
    };
    EXPECT_FALSE(look(home, 0)) << "an earlier version has seen it";
    EXPECT_EQ(ages.now(clock), clock);
    EXPECT_FALSE(look(summer, kMinute));
    EXPECT_EQ(ages.now(clock), 0) << "nothing is old";
    EXPECT_EQ(ages.doubtEnd(), clock + kDay);
    EXPECT_FALSE(look(home, kMinute));
    EXPECT_EQ(ages.now(clock), clock);
    EXPECT_FALSE(look(summer, 2 * kDay)) << "known by now";
    EXPECT_EQ(ages.now(clock), clock);
    const std::int64_t unplugged = clock;
    EXPECT_TRUE(look(summer, 60 * kDay));
    EXPECT_EQ(ages.now(clock), unplugged);
}

TEST(RecordingAges, AnUpdateOnADayOfDoubtChangesNothing) {
    KeyStore keys;
    ByteString state;
    for (const std::int64_t number : {kBegin, std::int64_t{1}, kBegin - 30 * kDay, kBegin + kHour})
        state += ByteString::number(qlonglong{number}) + ' ';
    keys.put(u"recording-ages a"_s, state);
    for (const std::int64_t minutes : {1, 2}) {  // the second time, its own state
        RecordingAges ages(&keys);
        const std::int64_t clock = kBegin + minutes * kMinute;
        EXPECT_FALSE(ages.step(clock, clock * 1000, u"a"_s));
        EXPECT_EQ(ages.now(clock), kBegin - 30 * kDay);
        EXPECT_EQ(ages.doubtEnd(), kBegin + kHour);
    }
}

TEST(RecordingAges, NothingIsLostWhileTheyAreInDoubt) {
    /// From Friday, 23:00, to the time from which everything is usual again.
    using Event = std::function<void(Computer&)>;
    const auto setClock = [](std::int64_t seconds) {
        return [seconds](Computer& computer) { computer.ahead += seconds; };
    };
    const auto setForHours = [](std::int64_t seconds) {
        return [seconds](Computer& computer) {
            computer.ahead += seconds;
            computer.run(5 * kHour);
            computer.ahead -= seconds;
        };
    };
    const struct {
        const char* what;
        Event happens;
        int hours = 23;  ///< for which all is still there afterwards
    } events[] = {
        {"power that comes back for some minutes first",
         [](Computer& computer) {
             const std::int64_t day = (computer.truth - kBegin) / kDay + 9;
             computer.cutPower();
             computer.restUntil(day, 3);
             computer.run(10 * kMinute);
             computer.cutPower();
             computer.restUntil(day, 9);
             computer.run(20 * kMinute);
             computer.switchOff();  // by its battery
             computer.restUntil(day + 2, 8);
         }},
        {"two weeks off",
         [](Computer& computer) {
             computer.switchOff();
             computer.restUntil(25, 8);
         }},
        {"two weeks asleep", [](Computer& computer) { computer.restUntil(25, 8); }},
        {"two weeks without power",
         [](Computer& computer) {
             computer.cutPower();
             computer.restUntil(25, 8);
         }},
        {"clock set ahead by days", setClock(5 * kDay)},
        {"by years", setClock(2000 * kDay)},
        {"by days for some hours", setForHours(5 * kDay)},
        {"by years for some hours", setForHours(2000 * kDay)},
        {"a power cut on the day after, too",
         [](Computer& computer) {
             computer.switchOff();
             computer.restUntil(25, 8);
             computer.run(4 * kHour);
             computer.cutPower();
             computer.restUntil(25, 15);
             computer.run(kHour);
             computer.ahead += kHour;
             computer.run(kHour);
             computer.ahead -= kHour;
         },
         14},
        {"off, and a clock that starts years ahead",
         [](Computer& computer) {
             computer.switchOff();
             computer.restUntil(12, 8);
             computer.ahead = 2000 * kDay;
         }},
    };
    for (const std::int64_t limit : {1, 3, 7})
        for (const bool hasClock : {true, false})
            for (const bool isFirstStart : {false, true})
                for (const auto& [what, happens, hours] : events) {
                    SCOPED_TRACE(std::string(what) + ", limit " + std::to_string(limit) +
                                 (hasClock ? "" : ", no clock") + (isFirstStart ? ", new" : ""));
                    Computer computer(limit);
                    if (isFirstStart) {
                        computer.run(10 * kMinute);
                    } else {
                        computer.runUntil(11, 23);
                    }
                    computer.hasClock = hasClock;
                    const std::int64_t since = computer.truth - computer.limit;
                    happens(computer);
                    for (int hour = 0; hour < hours; ++hour) {
                        computer.run(kHour);
                        ASSERT_TRUE(computer.hasAllSince(since)) << hour;
                    }
                    EXPECT_TRUE(computer.isTold);
                    computer.run(kDay + kHour - hours * kHour);
                    if (computer.ahead == 0) {
                        EXPECT_LE(computer.oldestAge(),
                                  std::max(computer.limit, 2 * kDay) + 2 * kHour);
                    }
                }
}

}  // namespace
}  // namespace vardex
