#include <gtest/gtest.h>

#include "net/camera_probe.h"
#include "net/cookies.h"
#include "net/local_network.h"
#include "net/service_addresses.h"
#include "net/system_proxy.h"

namespace vardex {
namespace {

TEST(Cookies, KeepsTheLatestOfEachName) {
    Cookies cookies;
    EXPECT_EQ(cookies.headerLine(), String());
    cookies.parseHeaderLines(
        u"HTTP/1.0 200 OK\r\nSet-Cookie: a=1; Path=/\r\nset-cookie: b=x=y\r\nSet-Cookie: A=\x01"
        u"2\r\n"_s);
    EXPECT_EQ(cookies.headerLine(), u"Cookie: b=x=y; A=2"_s);
    cookies.removeByName(u"B"_s);
    EXPECT_EQ(cookies.headerLine(), u"Cookie: A=2"_s);
}

TEST(LocalNetwork, PrefersAddressesThatOthersCanReach) {
    using namespace LocalNetwork;
    const Interface office{u"eth0"_s, 0xC0A80105, 0xFFFFFF00};
    const Interface mobile{u"ppp0"_s, 0x64400001, 0xFFFFFFFF};
    const Interface open{u"eth1"_s, 0x08080404, 0xFFFFFF00};
    EXPECT_EQ(choose({office, open}, Which::Any), StringList{u"8.8.4.4"_s});
    EXPECT_EQ(choose({office, mobile}, Which::Any),
              (StringList{u"192.168.1.5"_s, u"100.64.0.1"_s}));
    EXPECT_TRUE(choose({office, mobile}, Which::PublicOnly).isEmpty());
    for (const std::uint32_t outside : {0x0B000000U, 0xAC200000U, 0xC0A90000U, 0x64800000U})
        EXPECT_FALSE(isPrivate(outside)) << std::hex << outside;
}

TEST(LocalNetwork, NamesTheHostsOfANetwork) {
    using namespace LocalNetwork;
    const Interface home{u"eth0"_s, 0xC0A80125, 0xFFFFFF00},
        large{u"eth0"_s, 0x0A010203, 0xFF000000}, unknown{u"eth0"_s, 0xC0A80125, 0};
    const struct {
        String network;
        std::optional<Interface> own;
        std::size_t count;
        String first{};
    } cases[] = {
        {{}, home, 256, u"192.168.1.0"_s},
        {{}, unknown, 256, u"192.168.1.0"_s},
        {{}, large, 1024, u"10.1.0.0"_s},
        {{}, {}, 0},
        {u"none"_s, home, 0},
        {u"127.0.0.0/28"_s, home, 16, u"127.0.0.0"_s},
        {u"127.0.0.9/32"_s, {}, 1, u"127.0.0.9"_s},
        {u"127.0.5.1/8"_s, {}, 1024, u"127.0.4.0"_s},
        {u"127.0.0.0"_s, home, 0},
        {u"127.0.0.0/33"_s, home, 0},
        {u"localhost/28"_s, home, 0},
    };
    for (const auto& each : cases) {
        const auto hosts = hostsOf(each.network, each.own);
        ASSERT_EQ(hosts.size(), each.count) << each.network.toStdString();
        EXPECT_EQ(hosts.empty() ? String() : addressText(hosts.front()), each.first);
    }
}

TEST(CameraProbe, OnlyAPictureMakesACamera) {
    using CameraProbe::Verdict;
    const ByteString picture = "\xFF\xD8\xFF\xE0";
    const std::pair<ByteString, Verdict> cases[] = {
        {"HTTP/1.0 200 OK\r\n\r\n" + picture, Verdict::Camera},
        {"HTTP/1.1 200\r\n\r\n--next\r\n\r\n" + picture, Verdict::Camera},
        {"HTTP/1.0 200 OK\r\n\r\n<html>", Verdict::Undecided},
        {"HTTP/1.0 2", Verdict::Undecided},
        {"HTTP/1.0 401 No\r\n\r\n" + picture, Verdict::Other},
        {"SSH-2.0 200\r\n", Verdict::Other},
        {"HTTP/1.0 200 OK\r\n" + ByteString(16 * 1024, 'x') + picture, Verdict::Other},
        {ByteString(16 * 1024, 'x'), Verdict::Other},
    };
    for (const auto& [answer, verdict] : cases)
        EXPECT_EQ(CameraProbe::judge(answer), verdict) << answer.left(60).constData();
}

TEST(LocalNetwork, ReadsWhatTheSystemSays) {
    EXPECT_EQ(LocalNetwork::defaultInterface(
                  "Iface\tDestination\tGateway\tFlags\tRefCnt\tUse\tMetric\tMask\tMTU\n"
                  "wlan0\t00000000\t0101A8C0\t0003\t0\t0\t600\t00000000\t0\n"
                  "eth0\t00000000\t0101A8C0\t0003\t0\t0\t100\t00000000\t0\n"
                  "eth0\t0001A8C0\t00000000\t0001\t0\t0\t0\t00FFFFFF\t0\n"),
              u"eth0"_s);
}

TEST(SystemProxy, LeavesOutWhatIsReachedDirectly) {
    const SystemProxy proxy{u"p:1"_s, u"s:2"_s, {u"camera"_s, u".lan"_s}};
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
        u"update = http://127.0.0.1:1/u?a=b\r\nrelayControlList=http://a/\nsearchNetwork = none\n"_s);
    EXPECT_EQ(own.update, u"http://127.0.0.1:1/u?a=b"_s);
    EXPECT_EQ(own.relayControlList, u"http://a/"_s);
    EXPECT_EQ(own.searchNetwork, u"none"_s);
    EXPECT_EQ(own.makers, ServiceAddresses().makers);
    EXPECT_TRUE(ServiceAddresses::exists(own.relayControlList));
    EXPECT_FALSE(ServiceAddresses::exists(own.relayPublicList));
}

}  // namespace
}  // namespace vardex
