#pragma once

#include "runtime/thread.h"

/// Which server takes the mail of a domain.
namespace vardex::MxResolver {

struct DnsServer {
    String host{};  ///< an address; empty: those that this computer asks
    int port = 53;
    Milliseconds limit = std::chrono::seconds(14);
};

/// One of the servers for the domain of the address; empty when none can be found out.
String resolve(const String& address, const DnsServer& dns, const StopToken& stop);

/// The servers in the order of the answer, up to where it is damaged.
StringList exchangers(const ByteString& answer);

}  // namespace vardex::MxResolver
