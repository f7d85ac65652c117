#pragma once

#include <map>

#include "net/refusal.h"
#include "runtime/text.h"

namespace vardex {

/// Decides who may send a user name and password to a camera or recorder. Its sources share them,
/// and many recorders lock the account after five wrong ones, some for good.
///
/// A login is right, or in doubt. While it is right, every source logs in as it likes. In doubt,
/// one source at a time logs in for all, and one yes frees all. It is in doubt at first, and as
/// soon as the recorder asks for it again where it had accepted it: after a restart, a silence or
/// the end of a stream.
///
/// A picture that refuses a login that is right elsewhere is not for this user. It waits alone.
class CameraLogin {
public:
    /// A minute, then ten, then 31 each time.
    struct Pause {
        int refusals = 0;
        std::int64_t first = 0, last = 0, until = 0;

        void begin(std::int64_t now);
        /// Another refusal, which leaves the pause as it is.
        void count(std::int64_t now);
        void lengthen(std::int64_t now);
        bool holds(std::int64_t now, bool isHurried) const;
    };
    CameraLogin() = default;
    /// Refused before this program started. A start is a wish to see pictures, and worth one try.
    explicit CameraLogin(const Pause& earlier);

    /// Whether the camera has asked for the login. Some never do, and show strangers no picture, so
    /// they get it unasked. If it brings none, it may be wrong: each picture tries it once, and
    /// from then on one tries for all, ever less often.
    ///
    /// A camera that has ever asked gets it only when it asks: many count any other as a wrong
    /// password.
    enum class Question {
        Asked,
        Unasked,
        Redirected,  ///< unasked, at an address that may be a new one each time: no try of its own
    };
    enum class Verdict { LogIn, Wait, Refused };
    /// At `asked`, the recorder wanted the login for this picture (a path at its address).
    /// After LogIn, report the answer with tell().
    Verdict ask(const String& picture, std::int64_t asked, std::int64_t now,
                Question question = Question::Asked);
    enum class Answer {
        None,  ///< one that says nothing about the login
        Away,  ///< silence, or that the camera is starting
        Yes,
        No,
    };
    void tell(const String& picture, Answer answer, std::int64_t now);

    bool isRight() const { return acceptedAt_ >= inDoubtSince_; }
    /// Why this picture has to wait before it is asked for again; None if it does not.
    Refusal refusal(const String& picture, std::int64_t now) const;
    /// The user wants this picture now: that ends the pause once. The pauses of others go on.
    void hurry(const String& picture) { hurried_ = picture; }
    /// For the next start; without refusals if there is nothing to remember.
    Pause pause() const { return isRight() ? Pause() : pause_; }

private:
    /// The camera's last word about the login, for one picture.
    enum class Said {
        Nothing,
        Yes,
        No,
        NotForThisUser,  ///< no, but the login is right for other pictures
    };
    struct Picture {
        Said said = Said::Nothing;
        Pause pause{};          ///< counts once the login is right elsewhere
        bool wasTried = false;  ///< unasked, and in vain
    };

    Picture pictureOf(const String& name) const;
    Picture& remember(const String& name, std::int64_t now);
    bool doAllWait() const;
    const Pause* pauseOf(const Picture& picture) const;
    bool isPaused(const String& name, const Picture& picture, std::int64_t now) const;

    std::map<String, Picture> pictures_;
    std::int64_t inDoubtSince_ = 0, acceptedAt_ = -1;
    Pause pause_;  ///< of the refused pictures in doubt, and of all once there are two
    String asking_, hurried_;
    std::int64_t askingUntil_ = 0;
    bool hasAsked_ = false;
    Pause unasked_;  ///< of a camera that has never asked
};

}  // namespace vardex
