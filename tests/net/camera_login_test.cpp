#include "net/camera_logins.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <random>

#include "runtime/key_store.h"
#include "support/used_memory.h"

namespace vardex {
namespace {

using Answer = CameraLogin::Answer;
using Question = CameraLogin::Question;
using Verdict = CameraLogin::Verdict;

constexpr std::int64_t kSecond = 1000, kMinute = 60 * kSecond;
constexpr std::int64_t kNever = std::numeric_limits<std::int64_t>::max();

/// One picture after another is refused, each as soon as the rules let it log in.
TEST(CameraLogin, IsTriedFourTimesInHalfAnHour) {
    const auto triesOf = [](int pictures) {
        CameraLogin login;
        std::vector<std::int64_t> tries;
        for (std::int64_t now = 0; now < 150 * kMinute; now += kSecond)
            for (int i = 0; i < pictures; ++i) {
                const String name = String::number(i);
                if (login.refusal(name, now) != Refusal::None ||
                    login.ask(name, now, now) != Verdict::LogIn)
                    continue;
                tries.push_back(now / kMinute);
                login.tell(name, Answer::No, now);
                EXPECT_EQ(login.refusal(name, now),
                          now == 0 ? Refusal::LoginRefused : Refusal::LoginWrong);
            }
        return tries;
    };
    using Minutes = std::vector<std::int64_t>;
    EXPECT_EQ(triesOf(1), Minutes({0, 1, 11, 42, 73, 104, 135}));
    EXPECT_EQ(triesOf(2), Minutes({0, 0, 1, 11, 42, 73, 104, 135}));
    EXPECT_EQ(triesOf(16), Minutes({0, 0, 1, 11, 42, 73, 104, 135}));
}

/// Some recorders never ask, and others do so only when their account is no longer locked.
TEST(CameraLogin, IsRarelySentUnaskedWhileItBringsNoPicture) {
    CameraLogin login;
    const auto triesUntil = [&](std::int64_t from, std::int64_t end) {
        std::vector<std::int64_t> tries;
        for (std::int64_t now = from; now < end; now += kSecond)
            for (const String& name : {u"1"_s, u"2"_s}) {
                if (login.ask(name, now, now, Question::Unasked) != Verdict::LogIn) continue;
                tries.push_back((now - from) / kMinute);
                login.tell(name, Answer::None, now);
            }
        return tries;
    };
    using Minutes = std::vector<std::int64_t>;
    EXPECT_EQ(triesUntil(0, 60 * kMinute), Minutes({0, 0, 1, 11, 42})) << "one for each picture";
    login.tell(u"1"_s, Answer::Yes, 60 * kMinute);
    EXPECT_EQ(triesUntil(61 * kMinute, 70 * kMinute), Minutes({0, 1})) << "another password?";
    login.hurry(u"1"_s);
    EXPECT_EQ(triesUntil(70 * kMinute, 71 * kMinute), Minutes({0})) << "somebody wants it now";
    EXPECT_EQ(login.ask(u"1"_s, 71 * kMinute, 71 * kMinute), Verdict::LogIn) << "now it asks";
    EXPECT_EQ(triesUntil(72 * kMinute, 90 * kMinute), Minutes());
}

/// Somebody presses "OK" again and again because the camera is dark.
TEST(CameraLogin, ATryWithinAPauseDoesNotLengthenItButCounts) {
    CameraLogin login;
    std::vector<std::int64_t> tries;
    for (std::int64_t now = 0; now < 30 * kMinute; now += kSecond) {
        if (now % (10 * kSecond) == 0) login.hurry(u"1"_s);
        if (login.ask(u"1"_s, now, now, Question::Unasked) != Verdict::LogIn) continue;
        tries.push_back(now / kSecond);
        login.tell(u"1"_s, Answer::None, now);
    }
    EXPECT_EQ(tries, std::vector<std::int64_t>({0, 10, 20, 60}));
}

/// A recorder that never asks, and is away for two minutes. Its first channel has no camera.
TEST(CameraLogin, ThatHasBroughtPicturesIsNotDoubtedWhileTheCameraIsAway) {
    CameraLogin login;
    for (std::int64_t now = 0; now < 10 * kMinute; now += kSecond)
        for (int i = 0; i < 8; ++i) {
            const String name = String::number(i);
            const Verdict verdict = login.ask(name, now, now, Question::Unasked);
            if (i > 0) {
                ASSERT_EQ(verdict, Verdict::LogIn) << i << " after " << now / kSecond << " s";
            }
            if (verdict != Verdict::LogIn) continue;
            const bool isAway = now > kMinute && now < 3 * kMinute;
            login.tell(name, isAway ? Answer::Away : i > 0 ? Answer::Yes : Answer::None, now);
        }
}

/// People restart the program again and again because their cameras are dark.
TEST(CameraLogin, ARestartIsWorthOneTryButNeverAFifth) {
    for (const int pictures : {1, 8})
        for (const std::int64_t between : {20 * kSecond, 2 * kMinute, 9 * kMinute}) {
            CameraLogin login;
            std::vector<std::int64_t> tries;
            for (std::int64_t now = 0; now < 30 * kMinute; now += kSecond) {
                if (now > 0 && now % between == 0) login = CameraLogin(login.pause());
                for (int i = 0; i < pictures; ++i) {
                    const String name = u"/channel/%1"_s.arg(i);
                    if (login.refusal(name, now) != Refusal::None ||
                        login.ask(name, now, now) != Verdict::LogIn)
                        continue;
                    tries.push_back(now);
                    login.tell(name, Answer::No, now);
                }
            }
            EXPECT_EQ(tries.size(), pictures == 1 ? 3 : 4) << between;
            EXPECT_EQ(std::ranges::count(tries, between), 1) << "it is tried at once";
        }
}

TEST(CameraLogin, APictureThatIsClosedWaitsAlone) {
    CameraLogin login;
    EXPECT_EQ(login.ask(u"closed"_s, 0, 0), Verdict::LogIn);
    EXPECT_EQ(login.ask(u"open"_s, 0, 0), Verdict::Wait) << "one asks for all";
    login.tell(u"closed"_s, Answer::No, 0);
    EXPECT_EQ(login.ask(u"open"_s, 0, 0), Verdict::LogIn);
    login.tell(u"open"_s, Answer::Yes, 0);
    for (const char16_t* other : {u"2", u"3"})
        EXPECT_EQ(login.ask(String::fromUtf16(other), 1, 1), Verdict::LogIn) << "a yes frees all";
    for (const std::int64_t again : {kMinute, 11 * kMinute, 42 * kMinute}) {
        EXPECT_EQ(login.refusal(u"closed"_s, again - 1), Refusal::Picture);
        EXPECT_EQ(login.ask(u"open"_s, again - 1, again - 1), Verdict::LogIn) << "its stream ended";
        login.tell(u"open"_s, Answer::Yes, again - 1);
        EXPECT_EQ(login.ask(u"closed"_s, again, again), Verdict::LogIn);
        login.tell(u"closed"_s, Answer::No, again);
    }
    login.hurry(u"closed"_s);
    EXPECT_EQ(login.refusal(u"closed"_s, 43 * kMinute), Refusal::Picture)
        << "three times are enough";
    EXPECT_EQ(login.refusal(u"closed"_s, 72 * kMinute), Refusal::None);
}

/// It may also be a login page each time.
TEST(ThoroughMeasurement, ACameraWithANewAddressForEachPictureFillsNoMemory) {
    for (const bool isRightElsewhere : {false, true})
        for (const Answer answer : {Answer::Yes, Answer::No, Answer::None}) {
            CameraLogin login;
            if (isRightElsewhere) login.tell(u"/live"_s, Answer::Yes, 0);
            const auto question = answer == Answer::None ? Question::Redirected : Question::Asked;
            const double before = usedMegabytes();
            for (int i = 1; i < 20'000; ++i) {
                const String picture = u"/tmp/snapshot-%1.jpg"_s.arg(i);
                const std::int64_t now = i * kSecond;
                if (login.ask(picture, now, now, question) == Verdict::LogIn)
                    login.tell(picture, answer, now);
            }
            EXPECT_LT(usedMegabytes() - before, 1) << isRightElsewhere << static_cast<int>(answer);
        }
}

TEST(CameraLogins, RememberRefusedLoginsOverARestart) {
    const Url camera(u"http://127.0.0.1:1/channel/1"_s);
    const Credentials login{u"cam"_s, u"secret"_s};
    KeyStore keys;
    {
        CameraLogins logins;
        for (int i = 0; i < 3; ++i) logins.tell(camera, login, Answer::No);
        logins.store(keys);
    }
    CameraLogins logins;
    logins.load(keys);
    EXPECT_NE(logins.refusal(camera, login), Refusal::None);
    EXPECT_EQ(logins.refusal(camera, {u"cam"_s, u"corrected"_s}), Refusal::None);
    logins.tell(camera, login, Answer::Yes);
    logins.store(keys);
    CameraLogins last;
    last.load(keys);
    EXPECT_EQ(last.refusal(camera, login), Refusal::None);
}

TEST(CameraLogins, FollowTheInstanceThatHasWorkedMeanwhile) {
    const Url camera(u"http://127.0.0.1:1/channel/1"_s);
    const Credentials login{u"cam"_s, u"secret"_s};
    CameraLogins service;
    for (int i = 0; i < 3; ++i) service.tell(camera, login, Answer::No);
    EXPECT_NE(service.refusal(camera, login), Refusal::None);
    service.load(KeyStore());  // the window's, where the login was accepted
    EXPECT_EQ(service.refusal(camera, login), Refusal::None);
}

// --- a simulation --------------------------------------------------------------------------------

/// A recorder with random troubles, and eight sources that follow the rules.
class PlayedRecorder {
public:
    explicit PlayedRecorder(unsigned seed) : random_(seed) {
        const int off = any(8), closed = any(8);
        for (int i = 0; i < 8; ++i) {
            sources_[i].name = String::number(i);
            sources_[i].streams = any(2) ? kNever : kMinute + any(kMinute);
            if (i == closed) sources_[i].picture = Gives::Refusal;
        }
        if (off != closed) sources_[off].picture = std::array{Gives::Nothing, Gives::Error}[any(2)];
        for (std::int64_t at = 3 * kMinute; at < kEnd; at += 5 * kMinute + any(10 * kMinute)) {
            const Gives gives = std::array{Gives::Nothing, Gives::Error, Gives::Refusal}[any(3)];
            troubles_.push_back({at, at + any(50 * kSecond), gives});
        }
        if (any(2)) return;
        // Somebody changes the password: here first, or in the program first.
        changed_ = any(kEnd);
        typed_ = std::max<std::int64_t>(0, changed_ + any(20 * kMinute) - 10 * kMinute);
        isImpatient_ = any(2) != 0;
    }

    String story() const {
        return u"; password changed after %1 s, typed after %2 s%3"_s.arg(changed_ / kSecond)
            .arg(typed_ / kSecond)
            .arg(isImpatient_ ? u", with many an OK"_s : String());
    }

    void play() {
        for (std::int64_t now = 0; now < kEnd; now += 50) {
            if (now >= typed_ && !isTyped_) {
                isTyped_ = true;
                login_ = {};
                for (Source& source : sources_) source = source.restarted(now);
            }
            if (isImpatient_ && now > typed_ && now < typed_ + 5 * kMinute && now % 20'000 == 0)
                login_.hurry(sources_[now / 20'000 % 8].name);
            for (Source& source : sources_)
                if (now >= source.next) step(source, now);
        }
        for (const Source& source : sources_) {
            EXPECT_EQ(source.pictures > 0, source.picture == Gives::Picture);
            EXPECT_LT(source.refused, 12) << "a closed picture is asked for again and again";
        }
        for (std::size_t i = 4; i < wrong_.size(); ++i)
            EXPECT_GE(wrong_[i] - wrong_[i - 4], 30 * kMinute) << "the account is locked";
    }

private:
    static constexpr std::int64_t kEnd = 60 * kMinute;
    enum class Gives { Picture, Nothing, Error, Refusal };
    enum class Does { Ask, LogIn, Hear, Show };
    struct Trouble {
        std::int64_t begin, end;
        Gives gives;
    };
    struct Source {
        String name{};
        std::int64_t streams = kNever;  ///< how long each of its streams lasts
        Gives picture = Gives::Picture;
        Does does = Does::Ask;
        std::int64_t next = 0, asked = 0, dark = 0;
        Answer answer = Answer::None;
        int pictures = 0, refused = 0;

        Source restarted(std::int64_t now) const {
            Source fresh = *this;
            fresh.does = Does::Ask;
            fresh.next = fresh.dark = now;
            return fresh;
        }
    };

    int any(std::int64_t below) {
        return static_cast<int>(random_() % static_cast<unsigned>(below));
    }
    bool isPasswordRight(std::int64_t now) const { return (now >= typed_) == (now >= changed_); }
    Gives troubleAt(std::int64_t now) const {
        for (const Trouble& trouble : troubles_)
            if (now >= trouble.begin && now < trouble.end) return trouble.gives;
        return Gives::Picture;
    }

    void step(Source& source, std::int64_t now) {
        const Gives trouble = troubleAt(now);
        const auto goOn = [&](Does does, std::int64_t pause) {
            source.does = does;
            source.next = now + pause;
        };
        switch (source.does) {
            case Does::Ask:
                source.asked = now;
                if (login_.refusal(source.name, now) != Refusal::None)
                    return goOn(Does::Ask, kSecond);
                // Some answer only after a login.
                if (trouble == Gives::Nothing) return goOn(Does::Ask, 11 * kSecond);
                return goOn(trouble == Gives::Error ? Does::Ask : Does::LogIn, kSecond / 20);
            case Does::LogIn: {
                const Verdict verdict = login_.ask(source.name, source.asked, now);
                if (verdict == Verdict::Refused) return goOn(Does::Ask, kSecond);
                if (verdict == Verdict::Wait) return goOn(Does::LogIn, kSecond / 20);
                const Gives gives = trouble == Gives::Picture ? source.picture : trouble;
                const bool isRight = isPasswordRight(now);
                if (!isRight) wrong_.push_back(now);
                source.answer = !isRight || gives == Gives::Refusal ? Answer::No
                                : gives == Gives::Picture           ? Answer::Yes
                                                                    : Answer::None;
                return goOn(Does::Hear, isRight && gives == Gives::Nothing ? 10 * kSecond : 50);
            }
            case Does::Hear:
                login_.tell(source.name, source.answer, now);
                source.refused += source.answer == Answer::No;
                if (source.answer != Answer::Yes) return goOn(Does::Ask, kSecond);
                checkDarkness(source, now);
                ++source.pictures;
                source.dark = source.streams == kNever ? kNever : now + source.streams;
                return goOn(Does::Show, 0);
            case Does::Show:
                if (trouble == Gives::Picture && now < source.dark &&
                    (isPasswordRight(now) || source.streams == kNever))
                    return goOn(Does::Show, kSecond);
                source.dark = now;
                return goOn(Does::Ask, trouble == Gives::Nothing ? 10 * kSecond : 50);
        }
    }

    /// A source may miss as much as the recorder itself refused, and the pause after that.
    void checkDarkness(const Source& source, std::int64_t now) const {
        if (source.dark == 0) return;
        std::int64_t begin = source.dark, refused = 0;
        for (const Trouble& trouble : troubles_) {
            // It may also have refused the others, just before this one's stream ended.
            if (trouble.end + kMinute < source.dark || trouble.begin > now) continue;
            begin = std::max(begin, trouble.end);
            if (trouble.gives == Gives::Refusal) refused = kMinute;
        }
        const std::int64_t wrongFrom = std::min(typed_, changed_),
                           wrongTo = std::max(typed_, changed_);
        if (wrongTo > source.dark && wrongFrom < now) {
            begin = std::max(begin, wrongTo);
            if (typed_ < changed_) refused = std::max(kMinute, 10 * (changed_ - typed_));
        }
        if (isImpatient_) return;
        EXPECT_LE(now - begin, refused + 15 * kSecond) << "after " << now / kSecond << " seconds";
    }

    std::mt19937 random_;
    CameraLogin login_;
    std::array<Source, 8> sources_;
    std::vector<Trouble> troubles_;
    std::int64_t changed_ = kNever, typed_ = kNever;
    bool isTyped_ = false, isImpatient_ = false;
    std::vector<std::int64_t> wrong_;  ///< when a wrong password was sent
};

TEST(CameraLogin, KeepsRandomRecordersOpenAndTheirPicturesComing) {
    for (unsigned seed = 0; seed < 500 && !HasFailure(); ++seed) {
        PlayedRecorder recorder(seed);
        SCOPED_TRACE(testing::Message() << "recorder " << seed << recorder.story().toStdString());
        recorder.play();
    }
}

}  // namespace
}  // namespace vardex
