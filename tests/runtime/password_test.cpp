#include "runtime/password.h"

#include <gtest/gtest.h>

namespace vardex {
namespace {

TEST(Password, MatchesOnlyItself) {
    const String stored = hashPassword("Пароль 1");
    EXPECT_TRUE(passwordMatches("Пароль 1", stored));
    EXPECT_FALSE(stored.contains("Пароль"));
    EXPECT_NE(stored, hashPassword("Пароль 1")) << "no salt";

    const String cut = stored.left(stored.size() - 4);
    for (const auto& [typed, kept] :
         std::vector<std::pair<String, String>>{{"пароль 1", stored},
                                                {"", stored},
                                                {"Пароль 1", cut},
                                                {"plain", "plain"},
                                                {"x", ""},
                                                {"", "pbkdf2-sha256$0$$"},
                                                {"", "pbkdf2-sha256$999999999$AA==$"}}) {
        EXPECT_FALSE(passwordMatches(typed, kept)) << typed.toStdString();
    }
    EXPECT_EQ(hashPassword(""), "");
    EXPECT_TRUE(passwordMatches("", ""));
}

}  // namespace
}  // namespace vardex
