#pragma once

#include <QDateTime>
#include <map>
#include <memory>
#include <vector>

#include "destinations/mail_sender.h"
#include "destinations/mailbox.h"

namespace vardex {

/// Decides which e-mail leaves next. Times are ticks.
///
/// The e-mails of one mailbox leave the newest first, two at a time. When it does not take one,
/// they wait a little longer each time, a minute at most. An e-mail that is too large, for the
/// server or for the connection, goes on with half of its pictures.
///
/// There is one outbox for all mailboxes, because their e-mails share the memory.
class Outbox {
public:
    /// The destination that an e-mail comes from.
    using Sender = const void*;
    static constexpr std::int64_t kNever = INT64_MAX;

    struct Mail {
        Sender sender = nullptr;
        MailWords words{};
        std::vector<MailPicture> pictures{};
        QDateTime written = QDateTime::currentDateTimeUtc();

        // The outbox's own notes:
        Mailbox* underWayTo = nullptr;
        bool isLoggedIn = false;
        int tries = 0;
        std::int64_t brokenSince = kNever;  ///< when the connection first broke under it
        std::int64_t bareAt = kNever;       ///< when it leaves without its last picture
    };
    using MailPtr = std::shared_ptr<Mail>;

    explicit Outbox(const SendTimes& times) : times_(times) {}

    /// The mailbox's server, port, encryption, user name and password, before the sender's first
    /// e-mail. Those that wait follow it to another mailbox.
    void setMailbox(Sender sender, const StringList& account);
    /// False if the sender had too many, and lost one of them.
    bool add(const MailPtr& mail);
    /// The user has changed something: every e-mail is worth a try.
    void endPauses();

    /// The next one that may leave, which is under way until note(); null if none may.
    MailPtr take(std::int64_t now);
    /// When a pause ends next.
    std::int64_t pauseEnd(std::int64_t now) const;

    /// The server has accepted the login of an e-mail that is under way.
    static void noteLogin(const MailPtr& mail);
    enum class Fate {
        Gone,
        Waits,
        GoesOn,  ///< soon, perhaps with fewer pictures
    };
    Fate note(const MailPtr& mail, const SendResult& result, std::int64_t now);

    /// The trouble with its mailbox that the sender's e-mails wait for; null if none does.
    const SendResult* troubleOf(Sender sender) const;

    /// The sender ends, and its e-mails have until `end`: they are tried at once, and again only if
    /// the server answers that it may take them later. 0: the time is over.
    void finish(Sender sender, std::int64_t end);
    /// Whether e-mails of an ending sender are under way, or may still leave.
    bool isBusy(Sender sender) const;
    /// False if it had e-mails left.
    bool remove(Sender sender);

private:
    struct Origin {
        Mailbox* mailbox = nullptr;
        std::optional<std::int64_t> end{};
        GrowingPause pause{};  ///< its recipient takes nothing at the moment
    };
    std::int64_t mayLeaveAt(const Mail& mail) const;
    bool hasRoom(const Mailbox* mailbox) const;
    void noteBreak(Mail& mail, Mailbox& mailbox, std::int64_t now) const;
    void limitMemory();

    const SendTimes times_;
    std::vector<MailPtr> mails_;  ///< the newest last
    std::map<Sender, Origin> origins_;
    std::map<StringList, Mailbox> mailboxes_;
};

}  // namespace vardex
