#include "net/local_network.h"

#include <arpa/inet.h>
#include <ifaddrs.h>
#include <net/if.h>

#include <algorithm>
#include <bit>
#include <limits>
#include <numeric>

#include "runtime/files.h"

namespace vardex::LocalNetwork {
namespace {

std::uint32_t number(const sockaddr* address) {
    return address ? ntohl(reinterpret_cast<const sockaddr_in*>(address)->sin_addr.s_addr) : 0;
}

}  // namespace

std::vector<Interface> interfaces() {
    std::vector<Interface> result;
    ifaddrs* all = nullptr;
    if (getifaddrs(&all) != 0) return result;
    for (const ifaddrs* entry = all; entry; entry = entry->ifa_next) {
        if (!entry->ifa_addr || entry->ifa_addr->sa_family != AF_INET) continue;
        if (!(entry->ifa_flags & IFF_UP) || (entry->ifa_flags & IFF_LOOPBACK)) continue;
        result.push_back({String::fromUtf8(entry->ifa_name), number(entry->ifa_addr),
                          number(entry->ifa_netmask)});
    }
    freeifaddrs(all);
    const String first = defaultInterface(FileTools::readFile(u"/proc/net/route"_s));
    std::ranges::stable_partition(result, [&](const Interface& i) { return i.name == first; });
    return result;
}

std::optional<Interface> primary() {
    const auto all = interfaces();
    return all.empty() ? std::nullopt : std::optional(all.front());
}

StringList addresses(Which which) { return choose(interfaces(), which); }

bool isPrivate(std::uint32_t address) {
    const auto within = [&](std::uint32_t network, int bits) {
        return (address ^ network) >> (32 - bits) == 0;
    };
    return within(0x0A000000, 8) || within(0xAC100000, 12) || within(0xC0A80000, 16) ||
           within(0xA9FE0000, 16) || within(0x64400000, 10);
}

bool isPublic(const String& address) {
    in_addr parsed{};
    if (inet_pton(AF_INET, toByteString(address).constData(), &parsed) != 1) return false;
    const std::uint32_t number = ntohl(parsed.s_addr), network = number >> 24;
    return addressText(number) == address && network != 0 && network != 127 && network < 224 &&
           !isPrivate(number);
}

String addressText(std::uint32_t address) {
    return u"%1.%2.%3.%4"_s.arg(address >> 24)
        .arg(address >> 16 & 255)
        .arg(address >> 8 & 255)
        .arg(address & 255);
}

String defaultInterface(const ByteString& routes) {
    String result;
    int lowest = std::numeric_limits<int>::max();
    // Interface, destination, gateway, flags, use counts, metric, mask, …
    for (const ByteString& line : routes.split('\n')) {
        const QByteArrayList fields = line.simplified().split(' ');
        if (fields.size() < 8 || fields[1] != "00000000" || fields[7] != "00000000") continue;
        if (const int metric = fields[6].toInt(); metric < lowest) {
            lowest = metric;
            result = toString(fields[0]);
        }
    }
    return result;
}

StringList choose(const std::vector<Interface>& interfaces, Which which) {
    StringList open, hidden;
    for (const Interface& each : interfaces)
        (isPrivate(each.address) ? hidden : open).append(addressText(each.address));
    return open.isEmpty() && which == Which::Any ? hidden : open;
}

std::vector<std::uint32_t> hostsOf(const String& network, const std::optional<Interface>& own) {
    constexpr int kOwnBits = 24, kLeastBits = 22;
    std::uint32_t address = own ? own->address : 0;
    int bits = own && own->mask != 0 ? std::popcount(own->mask) : kOwnBits;
    if (!network.isEmpty()) {
        in_addr named{};
        const QByteArray text = textBefore(network, u"/"_s).toLatin1();
        address = inet_pton(AF_INET, text.constData(), &named) == 1 ? ntohl(named.s_addr) : 0;
        bits = toInt(textAfter(network, u"/"_s), -1);
    }
    std::vector<std::uint32_t> hosts;
    if (address == 0 || bits < 0 || bits > 32) return hosts;
    hosts.resize(std::size_t{1} << (32 - std::max(bits, kLeastBits)));
    std::iota(hosts.begin(), hosts.end(), address & -static_cast<std::uint32_t>(hosts.size()));
    return hosts;
}

}  // namespace vardex::LocalNetwork
