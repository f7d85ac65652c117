#include <arpa/inet.h>
#include <gtest/gtest.h>

#include <QDir>
#include <QTemporaryDir>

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
    Interface tunnel = open;
    tunnel.isShared = false;
    EXPECT_EQ(choose({office, tunnel}, Which::Any), StringList{u"192.168.1.5"_s});
    EXPECT_EQ(choose({tunnel}, Which::Any), StringList{u"8.8.4.4"_s});
    EXPECT_EQ(choose({office, tunnel}, Which::PublicOnly), StringList{u"8.8.4.4"_s});
    for (const std::uint32_t outside : {0x0B000000U, 0xAC200000U, 0xC0A90000U, 0x64800000U})
        EXPECT_FALSE(isPrivate(outside)) << std::hex << outside;
}

TEST(LocalNetwork, KnowsWhomTheWholeInternetReaches) {
    const std::pair<const char*, bool> cases[] = {
        {"8.8.4.4", true},
        {"0.0.0.0", false},
        {"127.0.0.1", false},
        {"10.0.0.1", false},
        {"172.31.0.1", false},
        {"172.32.0.1", true},
        {"192.168.1.1", false},
        {"169.254.1.1", false},
        {"224.0.0.251", false},
        {"2606:4700::1111", true},
        {"::", false},
        {"::1", false},
        {"fe80::1", false},
        {"fd00::1", false},
        {"ff02::1", false},
        {"::ffff:192.168.1.1", false},
        {"::ffff:8.8.4.4", true},
        {"64:ff9b::192.168.1.1", false},
        {"64:ff9b::8.8.4.4", true},
    };
    for (const auto& [text, isPublic] : cases) {
        sockaddr_in v4{};
        sockaddr_in6 v6{};
        v4.sin_family = AF_INET;
        v6.sin6_family = AF_INET6;
        const bool isV4 = inet_pton(AF_INET, text, &v4.sin_addr) == 1;
        ASSERT_TRUE(isV4 || inet_pton(AF_INET6, text, &v6.sin6_addr) == 1) << text;
        const auto& address =
            isV4 ? reinterpret_cast<sockaddr&>(v4) : reinterpret_cast<sockaddr&>(v6);
        EXPECT_EQ(LocalNetwork::isPublic(address), isPublic) << text;
    }
}

TEST(LocalNetwork, TellsCardsFromTunnelsAndBridges) {
    const QTemporaryDir system;
    const std::pair<const char*, bool> cases[] = {
        {"eth0/device", true},
        {"br0/bridge;br0/lower_eth0/device", true},
        {"br1/bridge;br1/lower_bond0/lower_eth0/device", true},
        {"docker0/bridge;docker0/lower_veth1", false},
        {"tap0/tun_flags", false},
        {"eth0.7/lower_eth0/device", true},
    };
    for (const auto& [folders, isShared] : cases) {
        for (const String& folder : String::fromUtf8(folders).split(u';'))
            QDir(system.path()).mkpath(folder);
        const String name = String::fromUtf8(folders).section(u'/', 0, 0);
        EXPECT_EQ(LocalNetwork::isShared(system.filePath(name)), isShared) << folders;
    }
}

TEST(LocalNetwork, NamesTheHostsOfANetwork) {
    using namespace LocalNetwork;
    const Interface home{u"eth0"_s, 0xC0A80125, 0xFFFFFF00},
        large{u"eth0"_s, 0x0A010203, 0xFF000000}, unknown{u"eth0"_s, 0xC0A80125, 0},
        radio{u"wlan0"_s, 0xC0A80126, 0xFFFFFF00}, yard{u"eth1"_s, 0xC0A80225, 0xFFFFFFF0},
        one{u"eth2"_s, 0xC0A80325, 0xFFFFFFFF}, tunnel{u"tun0"_s, 0x0A080001, 0xFFFFFF00, false};
    const struct {
        String network;
        std::vector<Interface> own;
        std::size_t count;
        String first{};
    } cases[] = {
        {{}, {home}, 256, u"192.168.1.0"_s},
        {{}, {unknown}, 256, u"192.168.1.0"_s},
        {{}, {large}, 1024, u"10.1.0.0"_s},
        {{}, {home, large}, 1024, u"192.168.1.0"_s},
        {{}, {tunnel, home, radio, yard, one}, 272, u"192.168.1.0"_s},
        {{}, {}, 0},
        {u"none"_s, {home}, 0},
        {u"127.0.0.0/28"_s, {home}, 16, u"127.0.0.0"_s},
        {u"127.0.0.9/32"_s, {}, 1, u"127.0.0.9"_s},
        {u"127.0.5.1/8"_s, {}, 1024, u"127.0.4.0"_s},
        {u"127.0.0.0"_s, {home}, 0},
        {u"127.0.0.0/33"_s, {home}, 0},
        {u"localhost/28"_s, {home}, 0},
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
    EXPECT_EQ(LocalNetwork::defaultInterfaces(
                  "Iface\tDestination\tGateway\tFlags\tRefCnt\tUse\tMetric\tMask\tMTU\n"
                  "wlan0\t00000000\t0101A8C0\t0003\t0\t0\t600\t00000000\t0\n"
                  "eth0\t00000000\t0101A8C0\t0003\t0\t0\t100\t00000000\t0\n"
                  "eth0\t0001A8C0\t00000000\t0001\t0\t0\t0\t00FFFFFF\t0\n"),
              (StringList{u"eth0"_s, u"wlan0"_s}));
}

TEST(SystemProxy, LeavesOutWhatIsReachedDirectly) {
    const SystemProxy proxy{u"p:1"_s, u"s:2"_s, {u"camera.test"_s, u".lan"_s}};
    const std::pair<const char*, const char*> cases[] = {
        {"http://a.test/", "p:1"},   {"https://a.test/", "s:2"},
        {"http://Camera.test/", ""}, {"http://my.camera.test/", ""},
        {"http://x.lan/", ""},       {"http://mycamera.test/", "p:1"},
        {"http://localhost/", ""},   {"http://127.0.0.1/", ""},
        {"http://192.168.1.9/", ""}, {"http://door.local/", ""},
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
    EXPECT_EQ(u"none"_s, ServiceAddresses::fromFile(u"/not/there"_s).searchNetwork);
    EXPECT_FALSE(ServiceAddresses::exists(own.relayPublicList));
}

}  // namespace
}  // namespace vardex
