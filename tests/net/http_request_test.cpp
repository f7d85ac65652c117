#include "net/http_request.h"

#include <gtest/gtest.h>

namespace vardex {
namespace {

ByteString requestFor(const ByteString& target, const ByteString& headers = {}) {
    return "GET " + target + " HTTP/1.1\r\n" + headers + "\r\n";
}

TEST(HttpRequest, TakesTheTargetApart) {
    struct Case {
        const char* target;
        const char* path;
        const char* query;
    };
    const Case cases[] = {
        {"/", "start", ""},
        {"/?a=1", "start", "a=1"},
        {"/pic.jpg?cam=1", "pic.jpg", "cam=1"},
        {"/a+b.jpg?x=%41+b", "a+b.jpg", "x=%41+b"},
        {"/%D0%BA%D0%BE%D1%82.jpg", "кот.jpg", ""},
        {"/%28x%29.jpg", "(x).jpg", ""},
        // Nothing may lead out of the served folder, in whatever spelling.
        {"/../secret", "secret", ""},
        {"/a/../../secret", "a/secret", ""},
        {"/.:./secret", "secret", ""},
        {"/..:/:../secret", "secret", ""},
        {"/%2e%2e/%2E%2e%2fsecret", "secret", ""},
        {"/..%5c..%5Csecret", "secret", ""},
        {"/.%00./secret", "secret", ""},
        {"////etc//passwd", "etc/passwd", ""},
        {"/C:\\secret", "C/secret", ""},
        {"/%252e%252e/secret", "%2e%2e/secret", ""},
        {"/...", "...", ""},
    };
    for (const Case& each : cases) {
        const HttpRequest request(requestFor(each.target), u"start"_s);
        EXPECT_TRUE(request.isValid()) << each.target;
        EXPECT_EQ(request.path(), String::fromUtf8(each.path)) << each.target;
        EXPECT_EQ(request.query(), each.query) << each.target;
    }
}

TEST(HttpRequest, RefusesWhatIsNoGet) {
    for (const char* text :
         {"", "GET", "GET /", "get / HTTP/1.1\r\n\r\n", "POST / HTTP/1.1\r\n\r\n",
          " / HTTP/1.1\r\n\r\n", "GET /a\r\nHost: b c\r\n\r\n"})
        EXPECT_FALSE(HttpRequest(text).isValid()) << text;
}

TEST(HttpRequest, FindsHeadersOnlyWhereALineBegins) {
    const HttpRequest request(requestFor(
        "/", "X-Note: Connection: no\r\nconnection:  keep-alive \r\nConnection: close\r\n"));
    EXPECT_EQ(request.header("Connection"), "keep-alive");
    EXPECT_EQ(request.header("Host"), "");
}

TEST(HttpRequest, ReadsCredentials) {
    struct Case {
        ByteString header;
        String user, password;
    };
    const Case cases[] = {
        {"Authorization: Basic " + ByteString("me:a:b").toBase64(), u"me"_s, u"a:b"_s},
        {"authorization: basic " + ByteString("me").toBase64(), u"me"_s, u""_s},
        {"Authorization: Bearer " + ByteString("me:x").toBase64(), u""_s, u""_s},
        {"X: Authorization: Basic " + ByteString("me:x").toBase64(), u""_s, u""_s},
    };
    for (const Case& each : cases) {
        const HttpRequest request(requestFor("/", each.header + "\r\n"));
        EXPECT_EQ(request.credentials().user, each.user) << each.header.constData();
        EXPECT_EQ(request.credentials().password, each.password) << each.header.constData();
    }
}

}  // namespace
}  // namespace vardex
