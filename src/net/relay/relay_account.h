#pragma once

#include "net/http_request.h"
#include "net/relay/relay_request.h"
#include "net/service_addresses.h"

/// Getting an account with a relay, and asking about it. Both take as long as the servers like; a
/// stop ends them at once.
namespace vardex {

struct RelayRegistration {
    enum class Result {
        Done,
        NoServer,  ///< no list of servers, or an empty one
        NoAnswer,
        Untrusted,
        Refused,
    } result = Result::NoServer;
    Credentials account{};
    /// Where browsers reach this computer with that account.
    String url{};
    /// The relay's own words, when it refuses.
    String refusal{};
};
/// `known` is an account that the user has already; empty for a new one. `machine` as
/// RelayAccount::machineName() writes it.
RelayRegistration registerWithRelay(const ServiceAddresses& services, const Credentials& known,
                                    const ByteString& machine, const RelayTimes& times,
                                    const StopToken& stop);

/// What the relay has counted for the account.
struct RelayStatistics {
    bool isComplete = false;
    String text{};
};
RelayStatistics askRelayStatistics(const ServiceAddresses& services, const Credentials& account,
                                   const RelayTimes& times, const StopToken& stop);

namespace RelayAccount {

/// The name under which a relay knows a computer, from what the system calls it.
ByteString machineName(const ByteString& identifier);

/// The public address of that login at a relay.
String publicUrl(const String& server, const String& login);
/// The public address with another login in the place of its last part; empty when there is none.
String urlForLogin(const String& url, const String& login);

/// What a text says that begins as a refusal to be read by people; empty for any other.
String refusal(const ByteString& text);

// What registering is made of:

/// The addresses in a list of servers, one a line. One that came protected names protected servers
/// only.
StringList servers(const String& list, const Url& cameFrom);
/// Whether the text can be a login: it is the first part of a host's name.
bool isLogin(const ByteString& text);
/// The account in "OK LOGIN@PASSWORD;"; empty when that is something else.
Credentials parse(const ByteString& reply);

}  // namespace RelayAccount

}  // namespace vardex
