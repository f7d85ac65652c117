#pragma once

#include "runtime/datetime.h"
#include "runtime/text.h"

namespace vardex {

/// How an attempt to hand something to a server ended.
struct SendResult {
    enum class Outcome {
        Sent,
        Incomplete,    ///< an address, a text or the picture is missing; no server was asked
        Unreachable,   ///< no connection, or it broke
        LoginRefused,  ///< asked again at once, some servers lock the account
        Refused,       ///< the server does not take this
        Stopped,
    };
    Outcome outcome = Outcome::Unreachable;
    /// For the user. What went wrong, in the server's own words if it had any, and what to check;
    /// when it was sent, what the server answered to that, if anything.
    String text{};

    bool isSent() const { return outcome == Outcome::Sent; }
};

/// How long servers may take. Tests run with hundredths.
struct SendTimes {
    Milliseconds connect = std::chrono::seconds(10);
    /// For an answer, and without a byte moved.
    Milliseconds reply = std::chrono::seconds(30);
    /// For one sending, however steadily bytes move.
    Milliseconds whole = std::chrono::minutes(10);
    /// Between the attempts to reach an FTP server.
    Milliseconds betweenAttempts = std::chrono::seconds(3);
    Milliseconds betweenSms = std::chrono::seconds(1);

    // What a running destination waits for:
    Milliseconds afterRefusedLogin = std::chrono::minutes(1);
    /// How long it has to work before the user is told of a failure again.
    Milliseconds untilToldAgain = std::chrono::hours(1);
    /// What a mail under way gets to finish when its destination ends.
    Milliseconds mailFarewell = std::chrono::seconds(2);
};

/// What a server said, as it may be shown and logged: one line of at most 1,000 characters, without
/// the secrets that it repeats.
String serverWords(const ByteString& answer, const StringList& secrets = {});

}  // namespace vardex
