#include "net/tcp_stream.h"

#include <gtest/gtest.h>
#include <openssl/err.h>

#include "support/scripted_peer.h"
#include "support/test_certificates.h"
#include "support/tls_greeting.h"
#include "support/wait_until.h"

namespace vardex {
namespace {

using State = TcpStream::State;
const String kHere = u"127.0.0.1"_s;
constexpr Milliseconds kLong = std::chrono::minutes(1);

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
        {"TLS",
         [](TcpStream& stream) { EXPECT_EQ(stream.startTls(kHere, kLong), State::Stopped); }},
    };
    for (const auto& [name, wait] : waits) {
        std::atomic<bool> connected = false;
        Thread thread(u"waits"_s, [&](Thread& self) {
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
    ASSERT_TRUE(stream.connect(u"localhost"_s, peer.port(), kLong, {}));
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
    EXPECT_FALSE(stream.connect(u"0.0.0.0"_s, port, kLong, {}));
    EXPECT_FALSE(stream.isOpen());
}

TEST(TcpStream, ReadsLinesHoweverTheyArrive) {
    ScriptedPeer peer(
        {{send("220 he"), send("llo\r\n250-a\r\n250 b\r"), send("\nrest"), hangUp()}});
    TcpStream stream;
    ASSERT_TRUE(stream.connect(kHere, peer.port(), kLong, {}));
    for (const char* line : {"220 hello\r\n", "250-a\r\n", "250 b\r\n"}) {
        const TcpStream::Text text = stream.readUntil("\r\n", 100, kLong);
        EXPECT_EQ(text.state, State::Ready);
        EXPECT_EQ(text.bytes, line);
    }
    char byte = 0;
    EXPECT_EQ(stream.read(&byte, 1, kLong).count, 1);
    EXPECT_EQ(byte, 'r');
    const TcpStream::Text last = stream.readUntil("\r\n", 100, kLong);
    EXPECT_EQ(last.state, State::Closed);
    EXPECT_EQ(last.bytes, "est");
}

TEST(TcpStream, GivesUpOnLinesWithoutEnd) {
    LoopbackServer dripping([](LoopbackConnection& peer) {
        while (peer.send("x") && peer.pause(Milliseconds(1))) {
        }
    });
    TcpStream stream;
    ASSERT_TRUE(stream.connect(kHere, dripping.port(), kLong, {}));
    EXPECT_EQ(stream.readUntil("\n", 1 << 20, Milliseconds(50)).state, State::TimedOut);
    EXPECT_EQ(stream.readUntil("\n", 20, kLong).state, State::Failed);
}

TEST(TcpStream, TrustsOnlyCertificatesForTheHost) {
    const TestCertificates ours;
    const String name = u"camera.test"_s;
    const TestCertificates::Files strange = TestCertificates().issue(name);
    const struct {
        const char* what;
        TestCertificates::Files files;
        String host;
        State state;
    } cases[] = {
        {"name", ours.issue(name), name, State::Ready},
        {"address", ours.issue(kHere), kHere, State::Ready},
        {"another name", ours.issue(name), u"other.test"_s, State::Untrusted},
        {"unknown issuer", strange, name, State::Untrusted},
        {"no host", ours.issue(name), {}, State::Failed},
    };
    for (const auto& [what, files, host, state] : cases) {
        ScriptedPeer peer({{expect("hi"), send("hello"), hangUp()}},
                          {0, files.certificate, files.key});
        TcpStream stream;
        ASSERT_TRUE(stream.connect(kHere, peer.port(), kLong, {})) << what;
        EXPECT_EQ(stream.startTls(host, kLong), state) << what;
        EXPECT_EQ(stream.isOpen(), state == State::Ready) << what;
        if (state != State::Ready) continue;
        EXPECT_TRUE(stream.writeAll("hi", kLong)) << what;
        EXPECT_EQ(stream.readUntil("hello", 10, kLong).state, State::Ready) << what;
        EXPECT_EQ(stream.readUntil("!", 10, kLong).state, State::Closed) << what;
    }
}

TEST(TcpStream, GreetsInOnePacket) {
    const ByteString greeting = tlsGreeting([](int port) {
        TcpStream stream;
        ASSERT_TRUE(stream.connect(kHere, port, kLong, {}));
        EXPECT_NE(stream.startTls(kHere, kLong), State::Ready);
    });
    EXPECT_TRUE(greeting.contains(kBriefKeyExchanges)) << greeting.toHex().toStdString();
}

TEST(TcpStream, WhatCameInTheOpenIsNoPartOfTheProtectedTalk) {
    const TestCertificates ours;
    const TestCertificates::Files files = ours.issue(kHere);
    const auto start = [&](const ByteString& reply) {
        LoopbackServer server([&](LoopbackConnection& peer) {
            peer.send(reply);
            peer.startTls(files.certificate, files.key);
            peer.receive();
        });
        TcpStream stream;
        EXPECT_TRUE(stream.connect(kHere, server.port(), kLong, {}));
        EXPECT_EQ(stream.readUntil("\n", 100, kLong).bytes, "220 begin\n");
        return stream.startTls(kHere, kLong);
    };
    EXPECT_EQ(start("220 begin\n"), State::Ready);
    EXPECT_EQ(start("220 begin\n235 welcome\n"), State::Failed);
}

TEST(TcpStream, AnErrorOfSomebodyElseBreaksNoConnection) {
    const TestCertificates ours;
    const TestCertificates::Files files = ours.issue(kHere);
    ScriptedPeer peer({{expect("hi"), send("hello"), hold()}}, {0, files.certificate, files.key});
    TcpStream stream;
    ASSERT_TRUE(stream.connect(kHere, peer.port(), kLong, {}));
    ASSERT_EQ(stream.startTls(kHere, kLong), State::Ready);
    char buffer[8];
    for (int i = 0; i < 2; ++i) {  // the first time there are messages of the handshake to read
        EXPECT_EQ(stream.read(buffer, 8, Milliseconds(20)).state, State::TimedOut);
        ERR_raise(ERR_LIB_USER, 1);
    }
    EXPECT_TRUE(stream.writeAll("hi", kLong));
    EXPECT_EQ(stream.read(buffer, 8, kLong).count, 5);
}

}  // namespace
}  // namespace vardex
