#include "net/url.h"

#include <gtest/gtest.h>

#include "net/redirect_policy.h"

namespace vardex {
namespace {

String parts(const Url& url) {
    return StringList{url.scheme(),   url.host(),     String::number(url.port()),
                      url.user(),     url.password(), url.directory(),
                      url.fileName(), url.query(),    url.fragment()}
        .join(u'|');
}

TEST(Url, TakesAddressesApartWithoutDecodingThem) {
    const std::pair<const char*, const char*> cases[] = {
        {"http://me:secret@cam.local:8080/a/b/c%20d.jpg?x=1&y=/#top",
         "http|cam.local|8080|me|secret|/a/b/|c%20d.jpg|?x=1&y=/|#top"},
        {"HTTPS://cam", "HTTPS|cam|443||||||"},
        {"ftp://cam/up/", "ftp|cam|21|||/up/|||"},
        {"http://me:a@b:c@cam/", "http|cam|80|me|a@b:c|/|||"},
        {"http://cam:/x", "http|cam|80|||/|x||"},
        {"http://cam?a#b?c", "http|cam|80|||||?a|#b?c"},
        {"  http://cam/ \r\n", "http|cam|80|||/|||"},
        {"", "||0||||||"},
        {"cam.local/picture.jpg", "||0||||||"},
        {"://cam/", "||0||||||"},
        {"http://cam:99999/", "||0||||||"},
        {"http://cam:80x/", "||0||||||"},
    };
    for (const auto& [text, expected] : cases)
        EXPECT_EQ(parts(Url(String::fromUtf8(text))), String::fromUtf8(expected)) << text;
}

TEST(Url, FollowsLinks) {
    const Url from(u"http://me:pw@cam:81/a/b/c.jpg?x=1#top"_s);
    const std::pair<const char*, const char*> cases[] = {
        {"https://other/d", "https|other|443|||/|d||"},
        {"//other/d?y", "http|other|80|||/|d|?y|"},
        {"/d/e.jpg", "http|cam|81|me|pw|/d/|e.jpg||"},
        {"d", "http|cam|81|me|pw|/a/b/|d||"},
        {"../../../d/./e/", "http|cam|81|me|pw|/d/e/|||"},
        {"..", "http|cam|81|me|pw|/a/|||"},
        {"?y=2", "http|cam|81|me|pw|/a/b/|c.jpg|?y=2|"},
        {"/", "http|cam|81|me|pw|/|||"},
    };
    for (const auto& [link, expected] : cases)
        EXPECT_EQ(parts(from.resolve(String::fromUtf8(link))), String::fromUtf8(expected)) << link;
    EXPECT_EQ(parts(Url(u"http://cam"_s).resolve(u"d"_s)), u"http|cam|80|||/|d||"_s);
}

TEST(Url, EncodersAndDecoders) {
    using namespace UrlTools;
    EXPECT_EQ(formEncode(ByteString("a b&c=-_.*\xE9\0~", 13)), "a+b%26c%3D-_.*%E9%00%7E");
    EXPECT_EQ(percentDecode("%41%2f%2F+%4%zz%"), "A// %4%zz%");
    EXPECT_EQ(decodeUtf8Escapes("/%28%D0%B0%29+"), u"/(\u0430)+"_s);
    EXPECT_EQ(encodeTarget(u"/a b%20\r\nX: y\u0430"_s), "/a%20b%20%0D%0AX:%20y%D0%B0");
}

TEST(Url, PeopleReadAddressesWithoutPasswords) {
    const std::pair<const char*, const char*> cases[] = {
        {"http://me:secret@cam/a?b:c@d", "http://me@cam/a?b:c@d"},
        {"http://me:a:b@c@cam:80/", "http://me@cam:80/"},
        {"http://:secret@cam/", "http://cam/"},
        {"http://me@cam:80/", "http://me@cam:80/"},
        {"http://cam:80/a@b", "http://cam:80/a@b"},
        {"http://cam/a?PWD=s/c#t&chn=2&passwd=x&usr=me",
         "http://cam/a?PWD=***&chn=2&passwd=***&usr=me"},
        {"/a:b@c", "/a:b@c"},
        {"", ""},
    };
    for (const auto& [address, shown] : cases)
        EXPECT_EQ(UrlTools::withoutPassword(String::fromUtf8(address)), String::fromUtf8(shown));
}

TEST(Url, APlaceAndAnAddressWithoutItsLoginHoldNoPassword) {
    const std::pair<const char*, const char*> cases[] = {
        {"http://me:sec@ret@cam:81/a@b?c", "cam:81 http://cam:81/a@b?c"},
        {"https://cam/?mail=a@b", "cam:443 https://cam/?mail=a@b"},
        {"http://me:sec/ret@cam/", ":0 "},
    };
    for (const auto& [address, expected] : cases) {
        const Url url(String::fromUtf8(address));
        EXPECT_EQ(url.place() + u' ' + url.withLogin({}).text(), String::fromUtf8(expected));
    }
}

TEST(Url, RedirectsKeepSecretsAtHome) {
    const struct {
        const char *from, *to;
        int followed;
        Redirect verdict;
    } cases[] = {
        {"http://cam/a", "http://CAM/b", 0, Redirect::Repeat},
        {"http://cam/a", "https://cam/a", 9, Redirect::Repeat},
        {"http://cam/a", "http://other/a", 0, Redirect::Fetch},
        {"https://cam/a", "http://cam/a", 0, Redirect::Refuse},
        {"http://cam/a", "ftp://cam/a", 0, Redirect::Refuse},
        {"http://cam/a", "file:///etc/passwd", 0, Redirect::Refuse},
        {"http://cam/a", "http://cam/b", 10, Redirect::Refuse},
    };
    for (const auto& [from, to, followed, verdict] : cases)
        EXPECT_EQ(judgeRedirect(Url(String::fromUtf8(from)), Url(String::fromUtf8(to)), followed),
                  verdict)
            << from << " " << to;
}

}  // namespace
}  // namespace vardex
