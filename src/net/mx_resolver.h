#pragma once

#include <optional>

#include "runtime/thread.h"

/// Which server takes the mail of a domain.
namespace vardex::MxResolver {

struct DnsServer {
    String host{};  ///< empty: the one that this computer asks first
    int port = 53;
    Milliseconds limit = std::chrono::seconds(7);  ///< for connecting, and for the answer
};

/// One of the servers for the domain of the address; empty when none can be found out.
String resolve(const String& address, const DnsServer& dns, const StopToken& stop);

// The messages that this takes, without the length before them:

/// Empty for a domain that cannot be one.
ByteString query(const String& domain, std::uint16_t id);
/// The servers in the order of the answer, up to where it is damaged; none when it answers another
/// question.
StringList exchangers(const ByteString& answer, std::uint16_t id);

}  // namespace vardex::MxResolver
