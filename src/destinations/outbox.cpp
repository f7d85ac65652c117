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

/// The largest give up pictures, which the archive has anyway.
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
}

/// First those that were tried least: an e-mail to a full mailbox holds up nobody.
Outbox::MailPtr Outbox::take(std::int64_t now) {
    MailPtr next;
    for (const MailPtr& mail : mails_)
        if (!mail->underWayTo && opensAt(*mail) <= now &&
            hasRoom(senders_.at(mail->sender).mailbox) && (!next || mail->tries <= next->tries))
            next = mail;
    if (!next) return nullptr;
    ++next->tries;
    next->underWayTo = senders_.at(next->sender).mailbox;
    return next;
}

std::int64_t Outbox::opensAt(const Mail& mail) const {
    const auto& [mailbox, end] = senders_.at(mail.sender);
    if (end) return mailbox->opensAt() < *end ? mailbox->opensAt() : kNever;
    return mail.tries == 0 ? mailbox->opensAt() : mailbox->opensAgainAt();
}

std::int64_t Outbox::opensAt(std::int64_t now) const {
    std::int64_t first = kNever;
    for (const MailPtr& mail : mails_)
        if (const std::int64_t opens = opensAt(*mail); !mail->underWayTo && opens > now)
            first = std::min(first, opens);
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
    if (mail->failsSince == 0) mail->failsSince = now;
    std::exchange(mail->underWayTo, nullptr)->note(result, mail->failsSince, now, times_);
    const bool canShrink = result.isTooLarge && !mail->pictures.empty();
    if (canShrink) {
        const std::size_t half = (mail->pictures.size() + 1) / 2;
        mail->pictures.resize(++mail->breaks < kMostBreaks ? half : 0);
    }
    if (canShrink || (result.isForLater && !senders_.at(mail->sender).end)) return Fate::Waits;
    std::erase(mails_, mail);
    return Fate::Gone;
}

const SendResult* Outbox::refusalOf(Sender sender) const {
    const auto& refusal = senders_.at(sender).mailbox->refusal();
    return refusal && std::ranges::count(mails_, sender, &Mail::sender) > 0 ? &*refusal : nullptr;
}

bool Outbox::isBusy(Sender sender) const {
    return std::ranges::any_of(mails_, [&](const MailPtr& mail) {
        return mail->sender == sender && (mail->underWayTo || opensAt(*mail) != kNever);
    });
}

bool Outbox::remove(Sender sender) {
    senders_.erase(sender);
    return std::erase_if(mails_, [&](const MailPtr& mail) { return mail->sender == sender; }) == 0;
}

}  // namespace vardex
