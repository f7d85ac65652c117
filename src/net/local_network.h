#pragma once

#include <optional>
#include <vector>

#include "runtime/text.h"

/// This computer's place in its IPv4 networks.
namespace vardex::LocalNetwork {

struct Interface {
    String name;
    std::uint32_t address = 0, mask = 0;
};

/// Interfaces that are up, without the loopback; the one that leads to the internet comes first.
std::vector<Interface> interfaces();
/// The first of them.
std::optional<Interface> primary();

enum class Which {
    Any,         ///< the public addresses; without any, the private ones
    PublicOnly,  ///< those that the whole internet can reach
};
StringList addresses(Which which);

// What the functions above decide, from what the system says:

/// The addresses of private and link-local networks and of a provider's own translation.
bool isPrivate(std::uint32_t address);
/// Whether the text is a dotted address that the whole internet can reach.
bool isPublic(const String& address);
String addressText(std::uint32_t address);
/// The interface of the default route with the lowest metric, from /proc/net/route.
String defaultInterface(const ByteString& routes);
StringList choose(const std::vector<Interface>& interfaces, Which which);

/// The addresses of a network such as "192.168.1.0/24", or of the interface's own one when the text
/// is empty. Of a large network only the 1,024 around that address: the system remembers no more
/// neighbours. Any other text names none.
std::vector<std::uint32_t> hostsOf(const String& network, const std::optional<Interface>& own);

}  // namespace vardex::LocalNetwork
