#pragma once

#include <condition_variable>
#include <map>
#include <set>

#include "net/http_request.h"
#include "net/relay/relay_message.h"
#include "support/loopback_server.h"

namespace vardex {

/// A relay on 127.0.0.1 as docs/services.md wants it: one port for browsers and programs, and the
/// lists of servers besides. It has the faults that a test orders.
class FakeRelay {
public:
    explicit FakeRelay(const LoopbackServer::Options& options = {});

    int port() const { return server_.port(); }
    /// "https://127.0.0.1:PORT/", or http without a certificate.
    String url() const;
    /// The lines that name it to the program, see ServiceAddresses.
    String services() const;
    /// An account that it knows without any registration.
    static Credentials account() { return {u"house-1"_s, u"a-relay-secret"_s}; }
    /// Leads a browser to "http://house-1.localhost:PORT/".
    String publicUrl() const { return url() + account().user + u'/'; }

    struct Faults {
        /// Instead of accepting the program.
        ByteString refusal{};
        /// Another relay does the work.
        String movedTo{};
        /// A question comes in one piece with the acceptance.
        bool asksAtOnce = false;
        /// Every message comes in two pieces.
        bool cutsMessages = false;
        /// Before a forwarded connection is accepted.
        Milliseconds delay{0};
    };
    void setFaults(const Faults& faults);

    int controls() const { return controls_; }
    int forwarded() const { return forwarded_; }
    /// To the question that came with an acceptance.
    bool hasAnswer() const { return hasAnswer_; }
    /// What a program has said in its last request.
    std::map<ByteString, ByteString> lastHeaders() const;

private:
    /// A forwarded connection: its own thread waits until browsers do not need it any more.
    struct Line {
        LoopbackConnection& program;
        std::int64_t since = tickMs();
        enum class Use { Free, Taken, Over } use = Use::Free;
        RelayMessageReader messages{};
    };
    using Headers = std::map<ByteString, ByteString>;

    void serve(LoopbackConnection& peer);
    void serveProgram(LoopbackConnection& program, const ByteString& target);
    ByteString registerAccount(const Headers& headers);
    void keepControl(LoopbackConnection& program, const ByteString& login);
    void keepForwarded(LoopbackConnection& program, const ByteString& login);

    void serveBrowser(LoopbackConnection& browser, const ByteString& request);
    void leadHome(LoopbackConnection& browser, const ByteString& request) const;
    Line* fetchLine(const ByteString& login, const StopToken& stop);
    /// True when the line can serve another browser afterwards.
    bool carry(LoopbackConnection& browser, Line& line, const ByteString& login,
               ByteString requests);
    bool say(Line& line, std::uint32_t type, const ByteString& data = {});
    Faults faults() const;

    const bool isSecure_;
    std::atomic<bool> hasAnswer_{false};
    std::atomic<int> controls_{0}, forwarded_{0}, accounts_{1};
    mutable std::mutex mutex_;
    std::condition_variable_any changed_;
    Faults faults_;
    Headers lastHeaders_;
    std::map<ByteString, int> newestControl_, unannounced_;  ///< by login
    std::map<ByteString, std::set<int>> queues_;             ///< browsers that wait for a line
    int browsers_ = 0;
    std::multimap<ByteString, Line*> lines_;
    LoopbackServer server_;
};

}  // namespace vardex
