#include <gtest/gtest.h>

#include "net/cookies.h"
#include "net/local_network.h"
#include "net/service_addresses.h"
#include "net/system_proxy.h"

namespace vardex {
namespace {

TEST(Cookies, KeepsTheLatestOfEachName) {
    Cookies cookies;
    EXPECT_EQ(cookies.headerLine(), String());
    cookies.parseHeaderLines(QStringLiteral(
        "HTTP/1.0 200 OK\r\nSet-Cookie: a=1; Path=/\r\nset-cookie: b=x=y\r\nSet-Cookie: A=\x01"
        "2\r\n"));
    EXPECT_EQ(cookies.headerLine(), QStringLiteral("Cookie: b=x=y; A=2"));
    cookies.removeByName(QStringLiteral("B"));
    EXPECT_EQ(cookies.headerLine(), QStringLiteral("Cookie: A=2"));
}

TEST(LocalNetwork, PrefersAddressesThatOthersCanReach) {
    using namespace LocalNetwork;
    const Interface office{QStringLiteral("eth0"), 0xC0A80105, 0xFFFFFF00};
    const Interface mobile{QStringLiteral("ppp0"), 0x64400001, 0xFFFFFFFF};
    const Interface open{QStringLiteral("eth1"), 0x08080404, 0xFFFFFF00};
    EXPECT_EQ(choose({office, open}, Which::Any), StringList{QStringLiteral("8.8.4.4")});
    EXPECT_EQ(choose({office, mobile}, Which::Any),
              (StringList{QStringLiteral("192.168.1.5"), QStringLiteral("100.64.0.1")}));
    EXPECT_TRUE(choose({office, mobile}, Which::PublicOnly).isEmpty());
    for (const std::uint32_t outside : {0x0B000000U, 0xAC200000U, 0xC0A90000U, 0x64800000U})
        EXPECT_FALSE(isPrivate(outside)) << std::hex << outside;
}

TEST(LocalNetwork, ReadsWhatTheSystemSays) {
    EXPECT_EQ(LocalNetwork::defaultInterface(
                  "Iface\tDestination\tGateway\tFlags\tRefCnt\tUse\tMetric\tMask\tMTU\n"
                  "wlan0\t00000000\t0101A8C0\t0003\t0\t0\t600\t00000000\t0\n"
                  "eth0\t00000000\t0101A8C0\t0003\t0\t0\t100\t00000000\t0\n"
                  "eth0\t0001A8C0\t00000000\t0001\t0\t0\t0\t00FFFFFF\t0\n"),
              QStringLiteral("eth0"));
    EXPECT_EQ(LocalNetwork::firstDnsServer("# nameserver 1.1.1.1\nnameserver fe80::1\n"
                                           "search lan\nnameserver\t10.0.0.1 \n"),
              QStringLiteral("10.0.0.1"));
}

TEST(SystemProxy, LeavesOutWhatIsReachedDirectly) {
    const SystemProxy proxy{QStringLiteral("p:1"),
                            QStringLiteral("s:2"),
                            {QStringLiteral("camera"), QStringLiteral(".lan")}};
    const std::pair<const char*, const char*> cases[] = {
        {"http://a/", "p:1"},      {"https://a/", "s:2"},     {"http://Camera/", ""},
        {"http://my.camera/", ""}, {"http://x.lan/", ""},     {"http://mycamera/", "p:1"},
        {"http://localhost/", ""}, {"http://127.0.0.1/", ""},
    };
    for (const auto& [url, expected] : cases)
        EXPECT_EQ(proxy.proxyFor(Url(String::fromUtf8(url))), String::fromUtf8(expected)) << url;
}

TEST(ServiceAddresses, AFileReplacesThem) {
    const auto own = ServiceAddresses::fromText(
        QStringLiteral("update = http://127.0.0.1:1/u?a=b\r\nrelayControl=http://a/ "
                       "http://b/\nscanLocalNetwork = no\n"));
    EXPECT_EQ(own.update, QStringLiteral("http://127.0.0.1:1/u?a=b"));
    EXPECT_EQ(own.relayControl.size(), 2);
    EXPECT_FALSE(own.scanLocalNetwork);
    EXPECT_EQ(own.makers, ServiceAddresses().makers);
}

}  // namespace
}  // namespace vardex
