#include "destinations/outbox.h"

#include <gtest/gtest.h>

#include <functional>
#include <set>

namespace vardex {
namespace {

using Outcome = SendResult::Outcome;
constexpr std::int64_t kSecond = 1000, kMinute = 60 * kSecond, kHour = 60 * kMinute;

const SendResult kSent{Outcome::Sent}, kAway{Outcome::Unreachable, u"away"_s, true},
    kNotNow{Outcome::NotNow, u"450"_s, true}, kTooLarge{Outcome::Refused, u"552"_s, false, true},
    kFull{Outcome::NotNow, u"552 5.2.2"_s, true, true},
    kBroken{Outcome::Unreachable, u"broken"_s, true, true},
    kWrong{Outcome::LoginRefused, u"535"_s, true}, kCutOff{Outcome::LoginCutOff, u"bye"_s, true},
    kLoginNotNow{Outcome::LoginNotNow, u"454"_s, true};

struct Attempt {
    Outbox::MailPtr mail;
    std::size_t number;
    std::int64_t began;
    double size, sent = 0;
    bool isWhole() const { return sent >= size; }
};
/// What the server or the connection says at that time; `nullopt`: nothing yet.
using Answer = std::optional<SendResult>;
using Server = std::function<Answer(const Attempt& attempt, std::int64_t now)>;

Answer takesAll(const Attempt& attempt, std::int64_t) {
    return attempt.isWhole() ? Answer(kSent) : std::nullopt;
}

/// Takes only so many logins at a time, and notices a little late that one has ended.
Server takesLogins(std::size_t most, const SendResult& refusal, std::int64_t late) {
    return [=, users = std::map<Outbox::MailPtr, std::int64_t>()](const Attempt& attempt,
                                                                  std::int64_t now) mutable {
        std::erase_if(users, [&](const auto& user) { return user.second < now; });
        if (!users.contains(attempt.mail) && users.size() >= most) return Answer(refusal);
        users[attempt.mail] = now + late;
        return takesAll(attempt, now);
    };
}

/// Several cameras with one mailbox.
struct Night {
    int cameras = 3;
    std::int64_t visitEvery = 20 * kSecond, visitsUntil = 5 * kMinute;
    int pictures = 3;
    qsizetype pictureBytes = 100'000;
    double bytesPerSecond = 1e6;
    std::int64_t programEnds = kHour, end = kHour;
};

class Played {
public:
    Played(const Night& night, const Server& server) {
        const double step = 0.1;
        for (std::int64_t now = 1; now <= night.end; now += 100) {
            if ((now - 1) % night.visitEvery == 0 && now < night.visitsUntil) visit(night, now);
            if (now - 1 == night.programEnds)
                for (int i = 0; i < night.cameras; ++i) {
                    outbox.finish(camera(i), night.end);
                    ending_.insert(camera(i));
                }
            std::erase_if(ending_, [&](const void* camera) {
                if (outbox.isBusy(camera)) return false;
                outbox.remove(camera);
                return true;
            });
            while (const Outbox::MailPtr mail = outbox.take(now)) {
                const double size = 1.37 * static_cast<double>(bytesOf(*mail));
                underWay_.push_back({mail, attempts.size(), now, size});
                attempts.push_back(now);
            }
            const double share =
                night.bytesPerSecond * step / static_cast<double>(underWay_.size());
            std::erase_if(underWay_, [&](Attempt& attempt) {
                attempt.sent += share;
                if (now - attempt.began >= 300) Outbox::noteLogin(attempt.mail);
                const Answer answer = server(attempt, now);
                if (!answer) return false;
                if (answer->isSent()) arrive(*attempt.mail, now);
                outbox.note(attempt.mail, *answer, now);
                return true;
            });
        }
    }

    static const void* camera(int number) {
        static const std::array<char, 100> all{};
        return &all[number];
    }
    int attemptsUntil(std::int64_t time) const {
        return static_cast<int>(
            std::ranges::count_if(attempts, [&](std::int64_t begin) { return begin <= time; }));
    }

    Outbox outbox{SendTimes()};
    int visits = 0, arrived = 0, lost = 0;
    std::int64_t latest = 0;  ///< the longest time from a visit to its e-mail
    std::size_t fewestPictures = 100, lastPictures = 0;
    qsizetype mostBytes = 0;
    std::vector<std::int64_t> attempts;
    std::map<const void*, int> arrivedOf;

private:
    static qsizetype bytesOf(const Outbox::Mail& mail) {
        qsizetype bytes = 0;
        for (const MailPicture& picture : mail.pictures) bytes += picture.bytes.size();
        return bytes;
    }
    void visit(const Night& night, std::int64_t now) {
        // Real pictures are never quite the same size.
        const ByteString picture(night.pictureBytes * (100 + visits * 7 % 10) / 100, 'x');
        for (int i = 0; i < night.cameras; ++i) {
            const auto mail = std::make_shared<Outbox::Mail>();
            mail->sender = camera(i);
            mail->pictures.assign(night.pictures, {u"a.jpg"_s, picture});
            outbox.setMailbox(mail->sender, {u"server"_s});
            if (!outbox.add(mail)) ++lost;
            ++visits;
            all_[mail] = now;
        }
        qsizetype bytes = 0;
        for (const auto& [mail, since] : all_)
            if (mail.use_count() > 1) bytes += bytesOf(*mail);
        mostBytes = std::max(mostBytes, bytes);
    }
    void arrive(const Outbox::Mail& mail, std::int64_t now) {
        const auto since =
            std::ranges::find_if(all_, [&](const auto& each) { return each.first.get() == &mail; });
        ++arrived;
        ++arrivedOf[mail.sender];
        latest = std::max(latest, now - since->second);
        lastPictures = mail.pictures.size();
        fewestPictures = std::min(fewestPictures, lastPictures);
    }

    std::map<Outbox::MailPtr, std::int64_t> all_;  ///< when their visitor came
    std::vector<Attempt> underWay_;
    std::set<const void*> ending_;
};

/// Each time, something is wrong with the server or the connection.
TEST(Outbox, AlarmsArriveSoonAfterATroubleIsOver) {
    const auto until = [](std::int64_t end, const SendResult& trouble) -> Server {
        return [=](const Attempt& attempt, std::int64_t now) {
            return now < end ? Answer(trouble) : takesAll(attempt, now);
        };
    };
    const auto breaksAfter = [](double bytes, std::int64_t end) -> Server {
        return [=](const Attempt& attempt, std::int64_t now) {
            if (attempt.size <= bytes || now >= end) return takesAll(attempt, now);
            return attempt.sent < bytes ? std::nullopt : Answer(kBroken);
        };
    };
    const auto fallsSilentAfter = [](double bytes) -> Server {
        return [=](const Attempt& attempt, std::int64_t now) {
            if (attempt.size <= bytes) return takesAll(attempt, now);
            return now - attempt.began < 30 * kSecond ? std::nullopt : Answer(kBroken);
        };
    };
    const auto takesOneMb = [](const SendResult& refusal) -> Server {
        return [=](const Attempt& attempt, std::int64_t) -> Answer {
            if (!attempt.isWhole()) return std::nullopt;
            return attempt.size <= 1e6 ? kSent : refusal;
        };
    };
    const auto slowToConfirm = [](const Attempt& attempt, std::int64_t now) -> Answer {
        return now - attempt.began < 40 * kSecond ? std::nullopt : takesAll(attempt, now);
    };
    const auto breaksAtTimes = [](const Attempt& attempt, std::int64_t now) {
        if (attempt.number % 12 > 0) return takesAll(attempt, now);
        return attempt.sent < attempt.size / 2 ? std::nullopt : Answer(kBroken);
    };
    const struct {
        const char* name;
        Night night;
        Server server;
        std::int64_t latest;
        std::size_t fewestPictures;
    } cases[] = {
        {"an ordinary night", {.cameras = 2}, takesAll, 2 * kSecond, 3},
        {"a slow line",
         {.visitEvery = 5 * kMinute,
          .visitsUntil = 50 * kMinute,
          .pictures = 5,
          .pictureBytes = 28'000,
          .bytesPerSecond = 4000},
         takesAll,
         4 * kMinute,
         5},
        {"a line that breaks after 1 MB",
         {.visitEvery = kMinute, .pictures = 5, .pictureBytes = 500'000, .bytesPerSecond = 5e6},
         breaksAfter(1e6, kHour),
         17 * kSecond,
         1},
        {"a line that breaks after 350 KB",
         {.visitEvery = kMinute, .visitsUntil = kHour - 5 * kMinute},
         breaksAfter(350e3, kHour),
         10 * kSecond,
         2},
        {"a line that breaks at times",
         {.visitEvery = kMinute, .visitsUntil = kHour},
         breaksAtTimes,
         5 * kSecond,
         3},
        {"a line that breaks under each picture",
         {.visitEvery = kMinute, .visitsUntil = 27 * kMinute},
         breaksAfter(5000, kHour),
         62 * kSecond,
         0},
        {"a line that breaks for 150 s",
         {.cameras = 1, .visitEvery = kHour},
         breaksAfter(5000, 150 * kSecond),
         62 * kSecond,
         0},
        {"a line that breaks for 16 s",
         {.cameras = 1, .visitEvery = kHour},
         breaksAfter(5000, 16 * kSecond),
         20 * kSecond,
         1},
        {"a line that falls silent after 1 MB",
         {.visitEvery = kMinute,
          .visitsUntil = 30 * kMinute,
          .pictures = 5,
          .pictureBytes = 500'000,
          .bytesPerSecond = 5e6},
         fallsSilentAfter(1e6),
         212 * kSecond,
         1},
        {"a line that falls silent under each picture",
         {.visitEvery = 2 * kMinute, .visitsUntil = 27 * kMinute},
         fallsSilentAfter(5000),
         271 * kSecond,
         0},
        {"a server that takes 1 MB",
         {.visitEvery = kMinute, .pictures = 24, .pictureBytes = 500'000, .bytesPerSecond = 5e6},
         takesOneMb(kTooLarge),
         40 * kSecond,
         1},
        {"a mailbox with little room",
         {.visitEvery = kMinute, .pictureBytes = 500'000, .bytesPerSecond = 5e6},
         takesOneMb(kFull),
         4 * kSecond,
         1},
        {"greylisting", {}, until(kMinute, kNotNow), 70 * kSecond, 3},
        {"busy", {}, until(30 * kSecond, kAway), 37 * kSecond, 3},
        {"a server that examines each e-mail",
         {.visitEvery = 2 * kMinute, .visitsUntil = 30 * kMinute},
         slowToConfirm,
         2 * kMinute,
         3},
        {"a server that takes one login at a time",
         {.visitEvery = kMinute},
         takesLogins(1, kWrong, 300),
         15 * kSecond,
         3},
    };
    for (const auto& [name, night, server, latest, fewestPictures] : cases) {
        SCOPED_TRACE(name);
        const Played played(night, server);
        EXPECT_EQ(played.arrived + played.lost, played.visits);
        EXPECT_EQ(played.lost, 0);
        EXPECT_LE(played.latest, latest);
        EXPECT_EQ(played.fewestPictures, fewestPictures);
    }
}

TEST(Outbox, OnlyAnAnswerRefusesAPassword) {
    const auto refuses = [](const SendResult& answer, int times) -> Server {
        return [=, left = times](const Attempt& attempt, std::int64_t now) mutable {
            return left-- > 0 ? Answer(answer) : takesAll(attempt, now);
        };
    };
    const struct {
        const char* name;
        SendResult answer;
        int inAMinute, inThree, inAnHour;
    } cases[] = {
        {"wrong password", kWrong, 2, 2, 7},
        {"hangs up", kCutOff, 4, 5, 11},
        {"not now", kLoginNotNow, 4, 6, 63},
    };
    for (const auto& [name, answer, inAMinute, inThree, inAnHour] : cases) {
        SCOPED_TRACE(name);
        const Played played({.cameras = 16, .visitsUntil = kHour}, refuses(answer, 1'000'000));
        EXPECT_EQ(played.attemptsUntil(kMinute + kSecond), inAMinute);
        EXPECT_EQ(played.attemptsUntil(3 * kMinute), inThree);
        EXPECT_EQ(played.attemptsUntil(kHour), inAnHour);
        for (int i = 0; i < 16; ++i)
            ASSERT_TRUE(played.outbox.troubleOf(Played::camera(i))) << "all that wait are told";
    }
    const Played twice({.visitEvery = kHour}, refuses(kCutOff, 2));
    EXPECT_EQ(twice.arrived, 3);
    EXPECT_LE(twice.latest, 15 * kSecond);
    EXPECT_FALSE(twice.outbox.troubleOf(Played::camera(0)));
}

TEST(Outbox, AProviderThatCountsLoginsIsNotAskedMoreAndMore) {
    const auto fiveInTwoMinutes = [logins = std::vector<std::int64_t>()](const Attempt& attempt,
                                                                         std::int64_t now) mutable {
        if (now - attempt.began != 200) return takesAll(attempt, now);
        std::erase_if(logins, [&](std::int64_t time) { return time < now - 2 * kMinute; });
        logins.push_back(now);
        return logins.size() > 5 ? Answer(kLoginNotNow) : std::nullopt;
    };
    const Played played({.visitEvery = kMinute, .visitsUntil = kHour}, fiveInTwoMinutes);
    EXPECT_GE(played.arrived, played.visits / 3);
}

TEST(Outbox, AtTheProgramsEndAnAnswerIsNotFinal) {
    const struct {
        const char* name;
        Server server;
        int arrived, attempts;
    } cases[] = {
        {"five connections", takesLogins(5, kNotNow, 0), 6, 21},
        {"one login", takesLogins(1, kWrong, 0), 6, 21},
        {"one login, not now", takesLogins(1, kLoginNotNow, 0), 6, 21},
        {"away", [](const Attempt&, std::int64_t) { return Answer(kAway); }, 0, 6},
        {"hangs up", [](const Attempt&, std::int64_t) { return Answer(kCutOff); }, 0, 2},
        {"wrong password", [](const Attempt&, std::int64_t) { return Answer(kWrong); }, 0, 1},
    };
    for (const auto& [name, server, arrived, attempts] : cases) {
        SCOPED_TRACE(name);
        const Played played({.cameras = 6,
                             .visitEvery = kHour,
                             .pictureBytes = 130'000,
                             .programEnds = 0,
                             .end = 5 * kSecond},
                            server);
        EXPECT_EQ(played.arrived, arrived);
        EXPECT_LE(played.attempts.size(), attempts);
    }
}

TEST(Outbox, WhoHasNoMoreTimeWaitsForNobody) {
    Outbox outbox{SendTimes()};
    const std::array cameras{Played::camera(0), Played::camera(1)};
    for (const void* camera : cameras) {
        outbox.setMailbox(camera, {});
        outbox.add(std::make_shared<Outbox::Mail>(Outbox::Mail{.sender = camera}));
    }
    const Outbox::MailPtr first = outbox.take(1);
    Outbox::noteLogin(first);
    const Outbox::MailPtr second = outbox.take(1);
    outbox.note(second, kNotNow, 1);
    outbox.finish(second->sender, 2);
    EXPECT_TRUE(outbox.isBusy(second->sender)) << "until the first one has arrived";
    outbox.finish(second->sender, 0);
    EXPECT_FALSE(outbox.isBusy(second->sender));
}

TEST(Outbox, TheNewestEMailLeavesFirst) {
    Outbox outbox{SendTimes()};
    outbox.setMailbox(nullptr, {});
    const Outbox::MailPtr first = std::make_shared<Outbox::Mail>(),
                          second = std::make_shared<Outbox::Mail>();
    outbox.add(first);
    outbox.add(second);
    EXPECT_EQ(outbox.take(1), second);
}

TEST(Outbox, ARecipientWithoutRoomHoldsUpNobodyElse) {
    const void* const full = Played::camera(0);
    for (const auto& [answer, tries] :
         {std::pair(kNotNow, 1), std::pair(kTooLarge, 4), std::pair(kFull, 4)}) {
        int refused = 0;
        const Played played({.visitsUntil = kHour}, [&](const Attempt& attempt, std::int64_t now) {
            if (attempt.mail->sender != full) return takesAll(attempt, now);
            return attempt.mail->isLoggedIn ? ++refused, Answer(answer) : std::nullopt;
        });
        EXPECT_EQ(played.arrived, played.visits * 2 / 3);
        EXPECT_LE(played.latest, 2 * kSecond);
        EXPECT_EQ(played.fewestPictures, 3);
        EXPECT_LE(refused, tries * played.visits / 3 + 60) << "each new e-mail, and one a minute";
    }
}

TEST(Outbox, AShortTroubleCostsNoLaterPictures) {
    const Played played({.visitEvery = kMinute}, [](const Attempt& attempt, std::int64_t now) {
        return now < 30 * kSecond && attempt.size > 0 ? Answer(kBroken) : takesAll(attempt, now);
    });
    EXPECT_EQ(played.lastPictures, 3);
}

TEST(Outbox, ADeadServerDoesNotFillTheMemory) {
    const Night night{
        .cameras = 16, .visitsUntil = kHour / 2, .pictures = 24, .pictureBytes = 500'000};
    const Played played(night, [&](const Attempt& attempt, std::int64_t now) {
        return now < night.visitsUntil ? Answer(kAway) : takesAll(attempt, now);
    });
    EXPECT_LE(played.mostBytes, 50 << 20) << "two are under way";
    EXPECT_EQ(played.arrived, 16 * 5) << "the first four of each camera, and its newest";
}

}  // namespace
}  // namespace vardex
