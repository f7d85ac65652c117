#include "destinations/outbox.h"

#include <algorithm>

namespace vardex {
namespace {

using Outcome = SendResult::Outcome;

/// An outage of hours must not end in hundreds of old e-mails: the first ones show who came, and
/// the newest what happens now.
constexpr int kMostOfSender = 5;
constexpr qsizetype kMostBytes = 32 << 20;
/// With one, an alarm would wait for a large e-mail; three take the connection from each other.
constexpr int kSideBySide = 2;

qsizetype bytesOf(const Outbox::Mail& mail) {
    qsizetype bytes = 0;
    for (const MailPicture& picture : mail.pictures) bytes += picture.bytes.size();
    return bytes;
}

void halve(std::vector<MailPicture>& pictures) { pictures.resize((pictures.size() + 1) / 2); }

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

/// First those that have waited long enough to give up their last picture, then those that were
/// tried least: an e-mail that nobody takes holds up no others.
Outbox::MailPtr Outbox::take(std::int64_t now) {
    const auto tries = [&](const MailPtr& mail) { return mail->bareAt <= now ? -1 : mail->tries; };
    MailPtr next;
    for (const MailPtr& mail : mails_)
        if (!mail->underWayTo && mayLeaveAt(*mail) <= now &&
            hasRoom(origins_.at(mail->sender).mailbox) && (!next || tries(mail) <= tries(next)))
            next = mail;
    if (!next) return nullptr;
    ++next->tries;
    next->isLoggedIn = false;
    next->underWayTo = origins_.at(next->sender).mailbox;
    if (next->bareAt <= now) {
        next->pictures.clear();
        next->bareAt = now + times_.afterRefusedLogin.count();
    }
    while (next->pictures.size() > 1 && bytesOf(*next) > next->underWayTo->mostBytes(now))
        next->pictures.pop_back();
    return next;
}

std::int64_t Outbox::mayLeaveAt(const Mail& mail) const {
    const auto& [mailbox, end, pause] = origins_.at(mail.sender);
    std::int64_t time = mailbox->opensAt();
    // Pauses grow with each e-mail that fails, so that new ones could hold up this one for good.
    if (mail.tries > 0)
        time = std::clamp(mail.bareAt, time, std::max(mailbox->opensAgainAt(), pause.end()));
    return end && time >= *end ? kNever : time;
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
    // After the login, such an answer is about the recipient, who may have no room.
    if (result.outcome == Outcome::NotNow && mail->isLoggedIn)
        origin.pause.extend(times_, now);
    else
        mailbox.note(result, now);
    const bool isAnswer =
        result.outcome != Outcome::Unreachable && result.outcome != Outcome::LoginCutOff;
    if (result.isTooLarge && !mail->pictures.empty()) {
        if (!isAnswer)
            noteBreak(*mail, mailbox, now);
        else if (mail->pictures.size() == 1)
            mail->pictures.clear();
        else
            halve(mail->pictures);
        if (origin.end || isAnswer) mail->tries = 0;  // without a pause
        return Fate::GoesOn;
    }
    // At the end, only a server that answers is worth another try.
    if (result.isForLater && (!origin.end || isAnswer)) return Fate::Waits;
    std::erase(mails_, mail);
    return Fate::Gone;
}

/// A connection may break once under any e-mail. The last picture shows who came, so it is tried
/// for a minute.
void Outbox::noteBreak(Mail& mail, Mailbox& mailbox, std::int64_t now) const {
    const bool isFirst = mail.brokenSince == kNever,
               isEnding = origins_.at(mail.sender).end.has_value();
    if (isFirst) mail.brokenSince = now;
    if (mail.pictures.size() == 1)
        mail.bareAt =
            isEnding && !isFirst ? now : mail.brokenSince + times_.afterRefusedLogin.count();
    if (isFirst) return;
    halve(mail.pictures);
    mailbox.limit(bytesOf(mail), now);
}

void Outbox::finish(Sender sender, std::int64_t end) {
    origins_.at(sender).end = end;
    for (const MailPtr& mail : mails_)
        if (mail->sender == sender && !mail->underWayTo) mail->tries = 0;
}

const SendResult* Outbox::troubleOf(Sender sender) const {
    const auto& trouble = origins_.at(sender).mailbox->trouble();
    const bool isWaiting = std::ranges::any_of(
        mails_, [&](const MailPtr& mail) { return mail->sender == sender && !mail->underWayTo; });
    return trouble && isWaiting ? &*trouble : nullptr;
}

bool Outbox::isBusy(Sender sender) const {
    const Origin& origin = origins_.at(sender);
    const auto isUnderWay = [&](const MailPtr& mail) { return mail->underWayTo == origin.mailbox; };
    // When another e-mail arrives, the pauses are over.
    const bool mayOpen = origin.end != 0 && std::ranges::any_of(mails_, isUnderWay);
    return std::ranges::any_of(mails_, [&](const MailPtr& mail) {
        return mail->sender == sender &&
               (mail->underWayTo || mayOpen || mayLeaveAt(*mail) != kNever);
    });
}

bool Outbox::remove(Sender sender) {
    origins_.erase(sender);
    return std::erase_if(mails_, [&](const MailPtr& mail) { return mail->sender == sender; }) == 0;
}

}  // namespace vardex
