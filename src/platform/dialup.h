#pragma once

#include <memory>
#include <optional>

#include "runtime/thread.h"

namespace vardex {

/// A line to the internet as the system knows it under this name: through a modem, a telephone, or
/// with a log-in at the provider. Where login or password are empty, the system's own count.
struct DialEntry {
    String name, login{}, password{};
    bool operator==(const DialEntry&) const = default;
};

struct DialResult {
    enum class Outcome {
        Connected,
        Stopped,
        NoService,  ///< the system has nothing that dials
        Unknown,    ///< there is no entry of that name
        Refused,    ///< `words` say why
        CardInUse,  ///< it would take the network card from a cable that works
        TimedOut,
        LoginRefused,  ///< or the provider ended the conversation
        Busy,
        NoDialTone,
        NoAnswer,
        NoNetwork,  ///< the mobile network lets nobody in
        SimCard,    ///< missing, or it wants its PIN
        NoModem,
        Broken,  ///< for a reason that nobody knows
    };
    Outcome outcome = Outcome::Broken;
    String words{};

    bool isConnected() const { return outcome == Outcome::Connected; }
};

/// The lines that the system dials. Never touches any other connection. Only one thread at a time
/// dials or hangs up.
struct Dialup {
    virtual ~Dialup() = default;
    /// Nothing when the system has no service that dials.
    virtual std::optional<StringList> entryNames() = 0;
    /// Whether any such line is up, whoever has dialled.
    virtual bool isAnyConnected(const StopToken& stop) = 0;
    /// Waits until the line is up, 90 seconds at most. One that fails is hung up again.
    virtual DialResult dial(const DialEntry& entry, const StopToken& stop) = 0;
    /// Ends the line that was dialled last.
    virtual void hangUp() = 0;
};

std::unique_ptr<Dialup> makeDialup();

}  // namespace vardex
