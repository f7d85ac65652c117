#include "destinations/outbox.h"

#include <algorithm>

namespace vardex {
namespace {

/// An outage of hours must not end in hundreds of old e-mails: the first ones show who came, and
/// the newest what happens now.
constexpr int kMostOfSender = 5;
constexpr qsizetype kMostBytes = 32 << 20;
/// With one, an alarm would wait for a large e-mail; three take the connection from each other.
constexpr int kSideBySide = 2;
/// After these, an e-mail goes on without pictures: people have to hear of an alarm.
constexpr int kMostBreaks = 4;

qsizetype bytesOf(const Outbox::MailPtr& mail) {
    qsizetype bytes = 0;
    for (const MailPicture& picture : mail->pictures) bytes += picture.bytes.size();
    return bytes;
}

}  // namespace

void Outbox::setMailbox(Sender sender, const StringList& account) {
    senders_[sender].mailbox = &mailboxes_[account];
}

bool Outbox::add(const MailPtr& mail) {
    const auto isOfSender = [&](const MailPtr& other) { return other->sender == mail->sender; };
    const bool isFull = std::ranges::count_if(mails_, isOfSender) >= kMostOfSender;
    const auto newest = std::find_if(mails_.rbegin(), mails_.rend(), [&](const MailPtr& other) {
        return isOfSender(other) && !other->underWayTo;
    });
    const bool isLost = isFull && newest != mails_.rend();
    if (isLost) mails_.erase(std::next(newest).base());
    mails_.push_back(mail);
    limitMemory();
    return !isLost;
}

/// The largest give up pictures: an alarm without them is better than none.
void Outbox::limitMemory() {
    const auto canGiveUp = [](const MailPtr& mail) { return mail->underWayTo ? 0 : bytesOf(mail); };
    for (;;) {
        qsizetype all = 0;
        for (const MailPtr& mail : mails_) all += bytesOf(mail);
        const MailPtr& largest = *std::ranges::max_element(mails_, {}, canGiveUp);
        if (all <= kMostBytes || canGiveUp(largest) == 0) return;
        largest->pictures.resize(largest->pictures.size() / 2);
    }
}

void Outbox::endPauses() {
    for (auto& [account, mailbox] : mailboxes_) mailbox.endPauses();
    for (auto& [id, sender] : senders_) sender.retryAt = 0;
}

/// First those that were tried least: an e-mail that nobody takes holds up no others.
Outbox::MailPtr Outbox::take(std::int64_t now) {
    MailPtr next;
    for (const MailPtr& mail : mails_)
        if (!mail->underWayTo && mayLeaveAt(*mail) <= now &&
            hasRoom(senders_.at(mail->sender).mailbox) && (!next || mail->tries <= next->tries))
            next = mail;
    if (!next) return nullptr;
    ++next->tries;
    next->underWayTo = senders_.at(next->sender).mailbox;
    while (next->pictures.size() > 1 && bytesOf(next) > next->underWayTo->mostBytes(now))
        next->pictures.pop_back();
    return next;
}

std::int64_t Outbox::mayLeaveAt(const Mail& mail) const {
    const Origin& sender = senders_.at(mail.sender);
    const Mailbox& mailbox = *sender.mailbox;
    if (sender.end) return mailbox.opensAt() < *sender.end ? mailbox.opensAt() : kNever;
    return mail.tries == 0 ? mailbox.opensAt() : std::max(mailbox.opensAgainAt(), sender.retryAt);
}

std::int64_t Outbox::pauseEnd(std::int64_t now) const {
    std::int64_t first = kNever;
    for (const MailPtr& mail : mails_)
        if (const std::int64_t end = mayLeaveAt(*mail); !mail->underWayTo && end > now)
            first = std::min(first, end);
    return first;
}

/// At the program's end, two are too few: each sender that ends may open one more connection.
bool Outbox::hasRoom(const Mailbox* mailbox) const {
    const auto underWay = std::ranges::count(mails_, mailbox, &Mail::underWayTo);
    const auto ending = std::ranges::count_if(senders_, [&](const auto& sender) {
        return sender.second.end && sender.second.mailbox == mailbox;
    });
    return underWay < (mailbox->isLoginRight() ? kSideBySide + ending : 1);
}

Outbox::Fate Outbox::note(const MailPtr& mail, const SendResult& result, std::int64_t now) {
    Mailbox& mailbox = *std::exchange(mail->underWayTo, nullptr);
    Origin& sender = senders_.at(mail->sender);
    mailbox.note(result, times_, now);
    noteOwnTrouble(sender, result, now);
    if (result.isTooLarge && !mail->pictures.empty()) {
        const bool isRefused = !result.isForLater;
        if (!isRefused) ++mail->breaks;
        const std::size_t count = mail->pictures.size();
        const bool isHopeless = mail->breaks == kMostBreaks || (isRefused && count == 1);
        mail->pictures.resize(isHopeless ? 0 : (count + 1) / 2);
        // A connection may break once under any e-mail.
        if (!isHopeless && (isRefused || mail->breaks > 1)) mailbox.limit(bytesOf(mail), now);
        return Fate::Shrinks;
    }
    if (result.isForLater && !sender.end) return Fate::Waits;
    std::erase(mails_, mail);
    return Fate::Gone;
}

/// Others have arrived between two refusals: the recipient has no room, and is not asked again each
/// time that another e-mail arrives.
void Outbox::noteOwnTrouble(Origin& sender, const SendResult& result, std::int64_t now) const {
    if (result.isSent()) sender.refusedAt = sender.retryAt = 0;
    if (result.outcome != SendResult::Outcome::NotNow) return;
    const bool isAlone = sender.refusedAt != 0 && sender.mailbox->sentAt() > sender.refusedAt;
    if (isAlone) sender.retryAt = now + times_.afterRefusedLogin.count();
    sender.refusedAt = now;
}

const SendResult* Outbox::troubleOf(Sender sender) const {
    const auto& trouble = senders_.at(sender).mailbox->trouble();
    return trouble && std::ranges::count(mails_, sender, &Mail::sender) > 0 ? &*trouble : nullptr;
}

bool Outbox::isBusy(Sender sender) const {
    return std::ranges::any_of(mails_, [&](const MailPtr& mail) {
        return mail->sender == sender && (mail->underWayTo || mayLeaveAt(*mail) != kNever);
    });
}

bool Outbox::remove(Sender sender) {
    senders_.erase(sender);
    return std::erase_if(mails_, [&](const MailPtr& mail) { return mail->sender == sender; }) == 0;
}

}  // namespace vardex
