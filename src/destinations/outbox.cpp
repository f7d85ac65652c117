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

qsizetype bytesOf(const Outbox::Mail& mail) {
    qsizetype bytes = 0;
    for (const MailPicture& picture : mail.pictures) bytes += picture.bytes.size();
    return bytes;
}

}  // namespace

void Outbox::setMailbox(Sender sender, const StringList& account) {
    origins_[sender].mailbox = &mailboxes_.try_emplace(account, times_).first->second;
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
    const auto canGiveUp = [](const MailPtr& mail) {
        return mail->underWayTo ? 0 : bytesOf(*mail);
    };
    for (;;) {
        qsizetype all = 0;
        for (const MailPtr& mail : mails_) all += bytesOf(*mail);
        const MailPtr& largest = *std::ranges::max_element(mails_, {}, canGiveUp);
        if (all <= kMostBytes || canGiveUp(largest) == 0) return;
        largest->pictures.resize(largest->pictures.size() / 2);
    }
}

void Outbox::endPauses() {
    for (auto& [account, mailbox] : mailboxes_) mailbox.endPauses();
    for (auto& [sender, origin] : origins_) origin.pause = {};
}

/// First those that were tried least: an e-mail that nobody takes holds up no others.
Outbox::MailPtr Outbox::take(std::int64_t now) {
    MailPtr next;
    for (const MailPtr& mail : mails_)
        if (!mail->underWayTo && mayLeaveAt(*mail) <= now &&
            hasRoom(origins_.at(mail->sender).mailbox) && (!next || mail->tries <= next->tries))
            next = mail;
    if (!next) return nullptr;
    ++next->tries;
    next->isLoggedIn = false;
    next->underWayTo = origins_.at(next->sender).mailbox;
    while (next->pictures.size() > 1 && bytesOf(*next) > next->underWayTo->mostBytes(now))
        next->pictures.pop_back();
    return next;
}

std::int64_t Outbox::mayLeaveAt(const Mail& mail) const {
    const auto& [mailbox, end, pause] = origins_.at(mail.sender);
    if (end) return mailbox->opensAt() < *end ? mailbox->opensAt() : kNever;
    return mail.tries == 0 ? mailbox->opensAt() : std::max(mailbox->opensAgainAt(), pause.end());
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
    const auto ending = std::ranges::count_if(origins_, [&](const auto& sender) {
        return sender.second.end && sender.second.mailbox == mailbox;
    });
    return underWay < (mailbox->isLoginRight() ? kSideBySide + ending : 1);
}

void Outbox::noteLogin(const MailPtr& mail) {
    mail->isLoggedIn = true;
    mail->underWayTo->noteLogin();
}

Outbox::Fate Outbox::note(const MailPtr& mail, const SendResult& result, std::int64_t now) {
    Mailbox& mailbox = *std::exchange(mail->underWayTo, nullptr);
    Origin& origin = origins_.at(mail->sender);
    if (result.isSent()) {
        origin.pause = {};
        mailbox.noteArrival(bytesOf(*mail));
    }
    // After the login, such an answer is about the recipient, whose mailbox may be full.
    if (result.outcome == SendResult::Outcome::NotNow && mail->isLoggedIn)
        origin.pause.extend(times_, now);
    else
        mailbox.note(result, now);
    if (result.isTooLarge && !mail->pictures.empty()) {
        shrink(*mail, result, mailbox, now);
        return Fate::Shrinks;
    }
    if (result.isForLater && !origin.end) return Fate::Waits;
    std::erase(mails_, mail);
    return Fate::Gone;
}

void Outbox::shrink(Mail& mail, const SendResult& result, Mailbox& mailbox, std::int64_t now) {
    const bool isRefused = !result.isForLater;
    if (!isRefused) ++mail.breaks;
    const std::size_t count = mail.pictures.size();
    const bool isHopeless = mail.breaks == kMostBreaks || (isRefused && count == 1);
    // A connection may break once under any e-mail.
    const bool isUsual = mail.breaks > 1 || bytesOf(mail) > mailbox.mostBytes(now) / 2;
    mail.pictures.resize(isHopeless ? 0 : (count + 1) / 2);
    if (!isRefused && isUsual && !isHopeless) mailbox.limit(bytesOf(mail), now);
}

const SendResult* Outbox::troubleOf(Sender sender) const {
    const auto& trouble = origins_.at(sender).mailbox->trouble();
    const bool isWaiting = std::ranges::any_of(
        mails_, [&](const MailPtr& mail) { return mail->sender == sender && !mail->underWayTo; });
    return trouble && isWaiting ? &*trouble : nullptr;
}

bool Outbox::isBusy(Sender sender) const {
    return std::ranges::any_of(mails_, [&](const MailPtr& mail) {
        return mail->sender == sender && (mail->underWayTo || mayLeaveAt(*mail) != kNever);
    });
}

bool Outbox::remove(Sender sender) {
    origins_.erase(sender);
    return std::erase_if(mails_, [&](const MailPtr& mail) { return mail->sender == sender; }) == 0;
}

}  // namespace vardex
