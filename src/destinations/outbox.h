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
/// All e-mails of one mailbox leave through one outbox, the newest first, two at a time. When the
/// mailbox does not take one, the outbox waits a little longer each time, a minute at most. An
/// e-mail that is too large, for the server or for the connection, goes on with half of its
/// pictures.
///
/// One object holds the outboxes of all mailboxes, because they share the memory.
class Outbox {
public:
    /// The destination that an e-mail comes from.
    using Sender = const void*;

    struct Mail {
        Sender sender = nullptr;
        std::vector<MailPicture> pictures{};
        QDateTime written = QDateTime::currentDateTimeUtc();

        // The outbox's own notes:
        Mailbox* underWayTo = nullptr;
        bool isLoggedIn = false;
        int tries = 0, breaks = 0;
    };
    using MailPtr = std::shared_ptr<Mail>;

    explicit Outbox(const SendTimes& times) : times_(times) {}

    /// The mailbox's server, port, user name and password, before the sender's first e-mail. Those
    /// that wait follow it to another mailbox.
    void setMailbox(Sender sender, const StringList& account);
    /// False if the sender had too many, and lost one of them.
    bool add(const MailPtr& mail);
    /// The user has changed something: every e-mail is worth a try.
    void endPauses();

    /// The next one that may leave, which is under way until note(); null if none may.
    MailPtr take(std::int64_t now);
    static constexpr std::int64_t kNever = INT64_MAX;
    /// When a pause ends next.
    std::int64_t pauseEnd(std::int64_t now) const;

    /// The server has accepted the login of an e-mail that is under way.
    static void noteLogin(const MailPtr& mail);
    enum class Fate {
        Gone,
        Waits,
        Shrinks,  ///< and waits
    };
    Fate note(const MailPtr& mail, const SendResult& result, std::int64_t now);

    /// The trouble with its mailbox that the sender's e-mails wait for; null if none does.
    const SendResult* troubleOf(Sender sender) const;

    /// The sender ends. Until then, each of its e-mails may be tried once more, without a pause; 0:
    /// no more.
    void finish(Sender sender, std::int64_t end) { origins_.at(sender).end = end; }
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
    static void shrink(Mail& mail, const SendResult& result, Mailbox& mailbox, std::int64_t now);
    void limitMemory();

    const SendTimes times_;
    std::vector<MailPtr> mails_;  ///< the newest last
    std::map<Sender, Origin> origins_;
    std::map<StringList, Mailbox> mailboxes_;
};

}  // namespace vardex
