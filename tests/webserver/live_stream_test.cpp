#include "webserver/live_stream.h"

#include <gtest/gtest.h>

#include "webserver/http_server.h"
#include "webserver/web_site.h"

namespace vardex {
namespace {

/// Everybody watches the same stream; once there is no memory for a picture.
class Broadcast : public HttpHandler {
public:
    HttpResponse handleRequest(const HttpRequest&, HttpConnection& connection) override {
        stream_.watch(
            connection, Milliseconds(10),
            [this] {
                if (isShort.exchange(false)) {
                    wasShort = true;
                    throw std::bad_alloc();
                }
                return LiveStream::part(wasShort ? "later" : "early", false);
            },
            [] { return true; });
        return HttpResponse::alreadySent();
    }
    std::atomic<bool> isShort{false}, wasShort{false};

private:
    LiveStream stream_;
};

TEST(LiveStream, GoesOnForTheOthersWhenOneFails) {
    Broadcast broadcast;
    HttpServer server(broadcast);
    ASSERT_TRUE(server.start(0, ServedFolder()));
    RawClient first(server.boundPort()), second(server.boundPort());
    for (RawClient* client : {&first, &second}) {
        client->send("GET / HTTP/1.1\r\n\r\n");
        ASSERT_TRUE(client->receive("early").contains("early"));
    }
    broadcast.isShort = true;
    EXPECT_TRUE(second.receive("later").contains("later"));
    EXPECT_TRUE(first.isClosed());
}

}  // namespace
}  // namespace vardex
