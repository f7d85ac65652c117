#include "runtime/password.h"

#include <gtest/gtest.h>

namespace vardex {
namespace {

TEST(Password, MatchesOnlyItself) {
    const String stored = hashPassword(u"Пароль 1"_s);
    EXPECT_TRUE(passwordMatches(u"Пароль 1"_s, stored));
    EXPECT_TRUE(passwordMatches(u"pasted"_s, hashPassword(u"pasted\n"_s)));
    EXPECT_FALSE(stored.contains(u"Пароль"_s));
    EXPECT_NE(stored, hashPassword(u"Пароль 1"_s)) << "no salt";

    const String cut = stored.left(stored.size() - 4);
    for (const auto& [typed, kept] :
         std::vector<std::pair<String, String>>{{u"пароль 1"_s, stored},
                                                {u""_s, stored},
                                                {u"Пароль 1"_s, cut},
                                                {u"plain"_s, u"plain"_s},
                                                {u"x"_s, u""_s},
                                                {u""_s, u"pbkdf2-sha256$0$$"_s},
                                                {u""_s, u"pbkdf2-sha256$999999999$AA==$"_s}}) {
        EXPECT_FALSE(passwordMatches(typed, kept)) << typed.toStdString();
    }
    EXPECT_EQ(hashPassword(u""_s), u""_s);
    EXPECT_TRUE(passwordMatches(u""_s, u""_s));
}

}  // namespace
}  // namespace vardex
