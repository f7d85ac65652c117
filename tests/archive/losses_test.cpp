#include "archive/losses.h"

#include <gtest/gtest.h>

#include "archive/recording_report.h"
#include "runtime/key_store.h"

namespace vardex {
namespace {

constexpr std::int64_t kMinute = 60'000, kHour = 60 * kMinute;

/// A night in which nobody sits at the computer, and a morning.
class LossListTest : public testing::Test {
protected:
    LossListTest() { losses.keepIn(&keys); }

    static DateTime at(const char* time) {
        return DateTime::parse(u"2024-05-07 %1:00"_s.arg(toString(time)));
    }
    static Loss mail(const char* source, const char* reason = "No server.") {
        return {toString(source), u"E-mail"_s, Loss::Kind::Sending, toString(reason)};
    }
    /// The window as it opens, and somebody who presses OK.
    String read() {
        const String text = losses.text();
        losses.noteShown(tick);
        losses.noteRead();
        return text;
    }
    void restart() {
        losses.store();
        losses.keepIn(&keys);
    }

    KeyStore keys;
    LossList losses;
    std::int64_t tick = kHour;
};

TEST_F(LossListTest, HasOneLineForEachDestinationWithTheTimeWhenItBegan) {
    losses.add(mail("Yard"), at("20:06"));
    losses.add(mail("Yard"), at("20:30"));
    const String lasts =
        u"Since 7 May 2024, 20:06, “Yard: E-mail” has not always worked: No server."_s;
    EXPECT_EQ(losses.text(), lasts) << "whether it was one e-mail or fifty";
    restart();
    EXPECT_EQ(read(), lasts) << "it outlives a restart";
    EXPECT_EQ(losses.text(), String());
    losses.add(mail("Yard"), at("21:00"));
    EXPECT_EQ(losses.text(), lasts) << "that time stays";
    losses.end(mail("Yard"), at("21:30"));
    EXPECT_EQ(read(),
              u"From 7 May 2024, 20:06 to 7 May 2024, 21:30, “Yard: E-mail” did not always work: "
              u"No server."_s);
    losses.add(mail("Yard"), at("22:00"));
    EXPECT_TRUE(losses.text().startsWith(u"Since 7 May 2024, 22:00"_s)) << "it is another failure";
    EXPECT_FALSE(read().isEmpty());
    losses.end(mail("Yard"), at("22:30"));
    EXPECT_EQ(losses.text(), String()) << "nothing was lost after somebody had read it";
    losses.add(mail("Yard"), at("22:40"));
    losses.end(mail("Yard"), at("22:40").addSeconds(5));
    EXPECT_TRUE(read().startsWith(u"From 7 May 2024, 22:40 to 7 May 2024, 22:41"_s));
}

TEST_F(LossListTest, ForgetsWhatWasOnlyLate) {
    Loss late = mail("Yard");
    late.isLate = true;
    losses.add(late);
    EXPECT_FALSE(losses.text().isEmpty()) << "it has not arrived yet";
    losses.end(late);
    EXPECT_EQ(losses.text(), String());

    losses.add(late);
    losses.add(mail("Yard"));
    losses.add(late);
    losses.end(late);
    EXPECT_TRUE(read().startsWith(u"From "_s)) << "another one was lost";

    losses.add(late);
    restart();
    losses.end(late);
    EXPECT_TRUE(read().startsWith(u"From "_s)) << "the end of the program has cost it";
}

TEST_F(LossListTest, NamesCamerasWithTheSameLossInOneLine) {
    for (const char* camera : {"Door", "Yard", "Till"}) losses.add(mail(camera), at("20:06"));
    losses.add(mail("Gate", "Wrong password."), at("20:07"));
    losses.add({{}, {}, Loss::Kind::Note, u"Vardex did not run."_s}, at("20:08"));
    const StringList lines = losses.text().split(u"\n\n"_s);
    ASSERT_EQ(lines.size(), 3);
    EXPECT_TRUE(lines[0].contains(u"“Door, Yard, Till: E-mail”"_s));
    EXPECT_TRUE(lines[1].contains(u"“Gate: E-mail”"_s));
    EXPECT_EQ(lines[2], u"Vardex did not run."_s);
}

TEST_F(LossListTest, OpensItsWindowAtMostOnceAnHourForTheSameDestination) {
    EXPECT_FALSE(losses.isDue(tick));
    losses.add(mail("Yard"));
    EXPECT_TRUE(losses.isDue(tick));
    EXPECT_FALSE(read().isEmpty());
    losses.add(mail("Yard"));
    EXPECT_FALSE(losses.isDue(tick + kHour - kMinute));
    EXPECT_TRUE(losses.isDue(tick + kHour)) << "also when nothing has failed since";
    losses.add(mail("Door"));
    EXPECT_TRUE(losses.isDue(tick + kMinute)) << "another one";
    // Lost between the last look at the list and OK.
    losses.noteShown(tick);
    losses.add(mail("Gate"));
    losses.noteRead();
    EXPECT_TRUE(losses.text().contains(u"“Gate: E-mail”"_s));
    EXPECT_FALSE(losses.text().contains(u"Door"_s));
}

TEST(RecordingReport, ALossLastsUntilAPictureIsSaved) {
    RecordingReport report;
    report.add({u"Yard"_s, u"Pictures"_s}, SavingFailure{SavingFailure::Reason::Full, {}, {}});
    report.forget();  // motion detection was turned off
    EXPECT_TRUE(LossList::all().text().startsWith(u"Since "_s)) << "the disk is still full";
    report.add({u"Yard"_s, u"Pictures"_s}, std::nullopt);
    EXPECT_TRUE(LossList::all().text().startsWith(u"From "_s));
}

TEST(RecordingReport, ASavedPictureEndsALossOfAnEarlierRun) {
    LossList::all().add({u"Yard"_s, u"Pictures"_s, Loss::Kind::Saving, u"The disk was full"_s});
    RecordingReport().add({u"Yard"_s, u"Pictures"_s}, std::nullopt);
    EXPECT_TRUE(LossList::all().text().contains(u"was not always saved"_s));
}

}  // namespace
}  // namespace vardex
