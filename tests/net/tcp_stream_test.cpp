#include "net/tcp_stream.h"

#include <gtest/gtest.h>
#include <openssl/err.h>

#include "net/plain_socket.h"
#include "net/socket.h"
#include "support/scripted_peer.h"
#include "support/test_certificates.h"
#include "support/wait_until.h"

namespace vardex {
namespace {

using State = TcpStream::State;
const String kHere = QStringLiteral("127.0.0.1");
constexpr Milliseconds kLong(20000);

TEST(TcpStream, StopsWhereverItWaits) {
    // A server that accepts and then neither reads nor writes.
    LoopbackServer server([](LoopbackConnection& peer) { pause(peer.stop(), kLong); });
    const ByteString much(64 << 20, 'x');
    const std::pair<const char*, std::function<void(TcpStream&)>> waits[] = {
        {"read",
         [](TcpStream& stream) {
             char byte;
             EXPECT_EQ(stream.read(&byte, 1, kLong).state, State::Stopped);
         }},
        {"write", [&](TcpStream& stream) { EXPECT_FALSE(stream.writeAll(much, kLong)); }},
        {"TLS", [](TcpStream& stream) { EXPECT_FALSE(stream.startTls(kHere, kLong)); }},
    };
    for (const auto& [name, wait] : waits) {
        std::atomic<bool> connected = false;
        Thread thread(QStringLiteral("waits"), [&](Thread& self) {
            TcpStream stream;
            ASSERT_TRUE(stream.connect(kHere, server.port(), kLong, self.stopToken()));
            connected = true;
            wait(stream);
        });
        thread.start();
        ASSERT_TRUE(waitUntil([&] { return connected.load(); }));
        const std::int64_t stopped = tickMs();
        thread.stopAndWait();
        EXPECT_LT(tickMs() - stopped, 1000) << name;
    }
}

TEST(TcpStream, TellsTimeOutFromClosedConnection) {
    ScriptedPeer peer({{send("ab"), expect("go"), hangUp()}});
    TcpStream stream;
    ASSERT_TRUE(stream.connect(QStringLiteral("localhost"), peer.port(), kLong, {}));
    char buffer[8];
    EXPECT_EQ(stream.read(buffer, 8, kLong).count, 2);
    EXPECT_EQ(stream.read(buffer, 8, Milliseconds(0)).state, State::TimedOut);
    EXPECT_EQ(stream.read(buffer, 8, Milliseconds(20)).state, State::TimedOut);
    EXPECT_TRUE(stream.writeAll("go", kLong));
    EXPECT_EQ(stream.read(buffer, 8, kLong).state, State::Closed);
}

TEST(TcpStream, RefusesWhatIsNoPeer) {
    int port = 0;
    {
        port = LoopbackServer([](LoopbackConnection&) {}).port();
    }
    TcpStream stream;
    EXPECT_FALSE(stream.connect(kHere, port, kLong, {}));
    EXPECT_FALSE(stream.connect(kHere, 0, kLong, {}));
    EXPECT_FALSE(stream.connect({}, port, kLong, {}));
    EXPECT_EQ(errno, EINVAL);
    EXPECT_FALSE(stream.connect(QStringLiteral("0.0.0.0"), port, kLong, {}));
    EXPECT_FALSE(stream.isOpen());
}

TEST(TcpStream, TrustsOnlyCertificatesForTheHost) {
    const TestCertificates ours;
    const auto answer = [&](const TestCertificates::Files& files, const String& host) {
        ScriptedPeer peer({{expect("hi"), send("hello"), hangUp()}},
                          {0, files.certificate, files.key});
        TcpStream stream;
        if (!stream.connect(kHere, peer.port(), kLong, {}) || !stream.startTls(host, kLong))
            return ByteString("refused");
        EXPECT_TRUE(stream.writeAll("hi", kLong));
        char buffer[8];
        const int count = stream.read(buffer, 8, kLong).count;
        EXPECT_EQ(stream.read(buffer + count, 1, kLong).state, State::Closed);
        return ByteString(buffer, count);
    };
    const String name = QStringLiteral("camera.test");
    EXPECT_EQ(answer(ours.issue(name), name), "hello");
    EXPECT_EQ(answer(ours.issue(kHere), kHere), "hello");
    EXPECT_EQ(answer(ours.issue(name), QStringLiteral("other.test")), "refused");
    EXPECT_EQ(answer(ours.issue(name), {}), "refused");
    TestCertificates::Files strange;
    {
        const TestCertificates others;
        strange = others.issue(name);
    }
    EXPECT_EQ(answer(strange, name), "refused");
}

TEST(TcpStream, AnErrorOfSomebodyElseBreaksNoConnection) {
    const TestCertificates ours;
    const TestCertificates::Files files = ours.issue(kHere);
    ScriptedPeer peer({{expect("hi"), send("hello"), hold()}}, {0, files.certificate, files.key});
    TcpStream stream;
    ASSERT_TRUE(stream.connect(kHere, peer.port(), kLong, {}) && stream.startTls(kHere, kLong));
    char buffer[8];
    for (int i = 0; i < 2; ++i) {  // the first time there are messages of the handshake to read
        EXPECT_EQ(stream.read(buffer, 8, Milliseconds(20)).state, State::TimedOut);
        ERR_raise(ERR_LIB_USER, 1);
    }
    EXPECT_TRUE(stream.writeAll("hi", kLong));
    EXPECT_EQ(stream.read(buffer, 8, kLong).count, 5);
}

TEST(Sockets, CountTheSameNewsDifferently) {
    ScriptedPeer peer({{send("ab"), expect("go"), hangUp()}});
    char buffer[8];

    Socket socket;
    ASSERT_TRUE(socket.connectTo(kHere, peer.port(), Socket::Security::Plain));
    EXPECT_EQ(socket.receiveWait(buffer, 8, kLong), 2);
    EXPECT_EQ(socket.receiveWait(buffer, 8, Milliseconds(5)), -1);
    EXPECT_EQ(socket.sendAll("go"), 2);
    EXPECT_EQ(socket.receiveWait(buffer, 8, kLong), 0);

    PlainSocket plain;
    EXPECT_EQ(plain.receive(buffer, 8), 0);
    ASSERT_TRUE(plain.connect(kHere, peer.port(), kLong, {}));
    EXPECT_EQ(plain.receive(buffer, 8), 2);
    PlainSocket copy = plain;
    ASSERT_TRUE(copy.setMode(PlainSocket::Mode::NonBlocking));
    EXPECT_EQ(copy.receive(buffer, 8), 0);
    EXPECT_FALSE(copy.isBroken());
    EXPECT_EQ(copy.send("go", 2), 2);
    EXPECT_EQ(plain.receive(buffer, 8), -1);
    EXPECT_TRUE(plain.isBroken());
}

}  // namespace
}  // namespace vardex
