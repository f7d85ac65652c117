#include "archive/reported_disk.h"

#include <gtest/gtest.h>

#include <cerrno>
#include <future>

#include "archive/losses.h"
#include "runtime/files.h"
#include "runtime/paths.h"
#include "support/disk_idle.h"
#include "texts/recording_texts.h"

namespace vardex {
namespace {

/// It takes a fifth of the pictures that come, also if it is silent while it writes each of them.
struct SlowDisk : testing::TestWithParam<Milliseconds> {};

TEST_P(SlowDisk, CostsPicturesWhichPeopleHearOf) {
    constexpr Milliseconds kLimit(100 * kSlowness), kAnswer(10 * kSlowness);
    ReportedDisk disk({.hangs = GetParam() * kSlowness, .late = kLimit});
    std::atomic<int> written{0};
    const auto write = [&]() -> std::optional<SavingFailure> {
        pause({}, kAnswer);
        ++written;
        return std::nullopt;
    };
    int pictures = 0;
    std::int64_t longest = 0;
    for (const std::int64_t end = tickMs() + 20 * kLimit.count(); tickMs() < end; ++pictures) {
        const std::int64_t begin = tickMs();
        disk.save({{u"Yard"_s, u"Pictures"_s}, u"/a.jpg"_s}, write, 1000);
        longest = std::max(longest, tickMs() - begin);
        pause({}, kAnswer / 5);
    }
    EXPECT_LT(longest, kLimit.count()) << "an alarm waits for its copy";
    const int inTime = written;
    EXPECT_GT(inTime, pictures / 10) << "it has always something to do";
    waitForDisk(disk.disk());
    EXPECT_LT(written - inTime, pictures / 5) << "lost if the program ended now";
    EXPECT_LT(written, pictures / 2);
    const std::vector<RecordingTrouble> troubles = RecordingReport::troubles();
    ASSERT_EQ(troubles.size(), 1) << "though the last ones were saved";
    EXPECT_EQ(troubles[0].text(),
              RecordingTexts::notAllSaved(RecordingTexts::tooSlow(), u"Pictures"_s));
    EXPECT_TRUE(LossList::all().text().contains(RecordingTexts::tooSlow()));
}

INSTANTIATE_TEST_SUITE_P(Away, SlowDisk, testing::Values(Milliseconds(100), Milliseconds(5)));

/// However long the disk then needs for everything that has waited.
TEST(ReportedDisk, ASilenceCostsNoPicture) {
    constexpr Milliseconds kLimit(20 * kSlowness);
    ReportedDisk disk({.hangs = kLimit, .late = kLimit});
    std::promise<void> answer;
    disk.disk().run([&] { return answer.get_future().wait(), true; }, 0);
    std::atomic<int> written{0};
    const auto write = [&]() -> std::optional<SavingFailure> {
        pause({}, kLimit / 10);
        ++written;
        return std::nullopt;
    };
    for (int picture = 0; picture < 60; ++picture) {
        if (picture == 30) answer.set_value();
        disk.save({{u"Yard"_s, u"Pictures"_s}, u"/a.jpg"_s}, write, 1000);
        pause({}, kLimit / 4);
    }
    waitForDisk(disk.disk());
    EXPECT_EQ(written, 60);
}

/// Each disk answers to another picture, too, so the troubles come in turns.
TEST(ReportedDisk, PeopleReadOfTheGraverTrouble) {
    using Reason = SavingFailure::Reason;
    constexpr Reason kSaved = Reason::Other;
    const std::pair<std::vector<Reason>, Reason> cases[] = {
        {{Reason::TooSlow, Reason::Full, Reason::TooSlow}, Reason::Full},
        {{Reason::NoSound, Reason::NotConnected}, Reason::NotConnected},
        {{Reason::NoSound, Reason::NotConnected, Reason::NoSound}, Reason::NotConnected},
        {{Reason::NoSound, Reason::TooSlow}, Reason::TooSlow},
        {{Reason::NoSound, kSaved}, Reason::NoSound},
        {{Reason::KeepsNothing, Reason::NotConnected}, Reason::KeepsNothing},
    };
    for (const auto& [reasons, expected] : cases) {
        RecordingReport report;
        for (const Reason reason : reasons) {
            const SavingFailure failure{reason, u"/a.jpg"_s, u"why"_s};
            report.add({u"Yard"_s, u"Pictures"_s},
                       reason == kSaved ? std::nullopt : std::optional(failure));
        }
        ASSERT_EQ(RecordingReport::troubles().size(), 1);
        EXPECT_EQ(RecordingReport::troubles()[0].reason, expected);
    }
}

/// A full quota still has room for the file with which lookAgain() tries it.
TEST(ReportedDisk, IsFullForAWhileUnlessSomethingIsSaved) {
    RecordingReport report;
    const String path = Paths::inData(u"a.jpg"_s);
    report.add({u"Yard"_s, u"Pictures"_s}, SavingFailure::at(path, EDQUOT));
    RecordingReport::lookAgain();
    ASSERT_TRUE(Background::drain(kDeadline));
    EXPECT_EQ(RecordingReport::troubles().size(), 1);
    report.add({u"Yard"_s, u"Pictures"_s}, std::nullopt);
    EXPECT_TRUE(RecordingReport::troubles().empty());
}

/// It tells of itself for as long as it lasts, and must not keep an earlier loss alive.
TEST(ReportedDisk, AMissingMicrophoneLosesNoVideo) {
    const RecordingReport::Item videos{u"Yard"_s, u"Silent videos"_s};
    RecordingReport report;
    LossList::all().add({videos.source, videos.destination, Loss::Kind::Saving});
    report.add(videos, SavingFailure::noSound(u"/a.ogv"_s));
    report.add(videos, std::nullopt);
    EXPECT_TRUE(LossList::all().text().contains(u"“Yard: Silent videos” was not"_s)) << "over";
}

TEST(Patience, LastsForADiskThatIsAwayButNotForOneThatTakesEverythingElse) {
    using Reason = SavingFailure::Reason;
    Patience patience;
    const auto lasts = [&](Reason reason, std::int64_t second) {
        SavingFailure failure{reason, {}, {}, false};
        return patience.lasts(failure, second * 1000);
    };
    EXPECT_TRUE(lasts(Reason::Refused, 1));
    EXPECT_TRUE(lasts(Reason::NotConnected, 100));
    EXPECT_TRUE(lasts(Reason::Refused, 101)) << "it is only just back";
    EXPECT_TRUE(lasts(Reason::Refused, 110));
    EXPECT_FALSE(lasts(Reason::Refused, 111));
}

TEST(ReportedDisk, SaysInTheSystemsWordsWhyItCannotBeWritten) {
    RecordingReport report;
    report.add({u"Yard"_s, u"Pictures"_s}, SavingFailure::at(Paths::inData(u"a.jpg"_s), EACCES));
    ASSERT_EQ(RecordingReport::troubles().size(), 1);
    EXPECT_EQ(RecordingReport::troubles()[0].reasonText(),
              u"cannot write to the disk (Permission denied)"_s);
}

TEST(ReportedDisk, PicturesThatAreRefusedAfterTheEndAreOneLineOfTheLog) {
    constexpr int kPictures = 9;
    std::promise<void> answer;
    const std::shared_future<void> answered = answer.get_future().share();
    const auto refuse = [answered]() -> std::optional<SavingFailure> {
        answered.wait();
        return SavingFailure{SavingFailure::Reason::Full, u"/a.jpg"_s, u"no space left"_s};
    };
    ReportedDisk disk;
    for (int picture = 0; picture < kPictures; ++picture)
        disk.save({{u"Yard"_s, u"Last pictures"_s}, u"/a.jpg"_s}, refuse, 1000);
    disk.forget();
    answer.set_value();
    waitForDisk(disk.disk());
    EXPECT_EQ(FileTools::readFile(Paths::inData(u"vardex.log"_s)).count("no space left"), 1);
    EXPECT_TRUE(LossList::all().text().contains(u"Last pictures"_s));
}

}  // namespace
}  // namespace vardex
