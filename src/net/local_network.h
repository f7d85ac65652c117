#pragma once

#include <vector>

#include "runtime/text.h"

struct sockaddr;

/// This computer's place in its IPv4 networks.
namespace vardex::LocalNetwork {

struct Interface {
    String name;
    std::uint32_t address = 0, mask = 0;
    /// A network that other devices are in: no VPN, no dialled line, nothing between virtual
    /// machines.
    bool isShared = true;
};

/// Interfaces that are up, without the loopback; shared networks first, and among them the one
/// that leads to the internet.
std::vector<Interface> interfaces();

enum class Which {
    Any,  ///< the public addresses; without any, the private ones; of shared networks if possible
    PublicOnly,  ///< those that the whole internet can reach
};
StringList addresses(Which which);

// What the functions above decide, from what the system says:

/// The addresses of private and link-local networks and of a provider's own translation.
bool isPrivate(std::uint32_t address);
/// Whether the whole internet can reach the address; so does a dotted one. IPv6 as well.
bool isPublic(const sockaddr& address);
bool isPublic(const String& address);
/// What a host's name alone says: an address that is not public, or a name that only a network of
/// one's own knows.
bool isInHouse(const String& host);
String addressText(std::uint32_t address);
/// The interfaces of the default routes, the lowest metric first, from /proc/net/route.
StringList defaultInterfaces(const ByteString& routes);
/// Whether there is a card below the interface, or it is at least no bridge and no tunnel. The
/// folder is /sys/class/net/NAME.
bool isShared(const String& folder);
StringList choose(const std::vector<Interface>& interfaces, Which which);

/// The addresses of a network such as "192.168.1.0/24", or of all shared ones when the text is
/// empty. 1,024 in all, since the system remembers no more neighbours; of a large network those
/// around that address. Any other text names none.
std::vector<std::uint32_t> hostsOf(const String& network, const std::vector<Interface>& own);

}  // namespace vardex::LocalNetwork
