#pragma once

#include <algorithm>
#include <optional>

#include "net/sending.h"

namespace vardex {

/// A pause that gets a little longer each time, a minute at most: a tenth of the time since the
/// first failure, so that all arrive soon after the end of an outage. Times are ticks.
class GrowingPause {
public:
    void extend(const SendTimes& times, std::int64_t now);
    std::int64_t end() const { return end_; }

private:
    std::int64_t since_ = 0, end_ = 0;
};

/// A mailbox is the account through which e-mails leave. This is what those that have left, or have
/// failed, tell about it: when it may be asked again, and how much to send.
class Mailbox {
public:
    explicit Mailbox(const SendTimes& times) : times_(times) {}

    /// The result of an e-mail, unless only its recipient was the reason.
    void note(const SendResult& result, std::int64_t now);
    /// The server has accepted the login of an e-mail that is still under way.
    void noteLogin();
    /// Everything is worth a try.
    void endPauses();

    /// For a new e-mail: only a login that has failed holds it up.
    std::int64_t opensAt() const { return loginAt_; }
    /// For one that has failed.
    std::int64_t opensAgainAt() const { return std::max(loginAt_, pause_.end()); }
    /// Until this is known, one e-mail should try it for all.
    bool isLoginRight() const { return isLoginRight_; }
    /// What those that have failed wait for.
    const std::optional<SendResult>& trouble() const { return trouble_; }

    /// An e-mail goes on with that many bytes of pictures, because the connection has broken under
    /// more. Others should not have more, either.
    void limit(qsizetype bytes, std::int64_t now);
    /// An e-mail with that many has arrived.
    void noteArrival(qsizetype bytes);
    /// After each minute without another such failure, it is twice as many.
    qsizetype mostBytes(std::int64_t now) const;

private:
    static constexpr qsizetype kAnySize = 1 << 30;

    const SendTimes& times_;
    GrowingPause pause_;
    bool isLoginRight_ = false;
    Milliseconds loginPause_{0};
    std::int64_t loginAt_ = 0;
    std::optional<SendResult> trouble_;
    qsizetype limit_ = kAnySize;
    std::int64_t limitedAt_ = 0;
};

}  // namespace vardex
