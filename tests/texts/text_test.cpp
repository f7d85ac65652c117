#include <gtest/gtest.h>

#include "texts/common_texts.h"
#include "texts/dialog_texts.h"
#include "texts/plural_text.h"

namespace vardex {
namespace {

constexpr Text greeting{u"Hello %1, %2", u"%2: привет, %1"};
constexpr TextMap flags{{{u"T", u"On", u"Вкл."}, {u"F", u"Off", u"Выкл."}}};
constexpr TextList units{{u"Hours", u"Days"}, {u"Часы", u"Дни"}};

// The constructors refuse what these say no to, at compile time.
static_assert(TextChecks::fit(u"100 %", u"100 %"));
static_assert(!TextChecks::fit(u"", u"Привет"));
static_assert(!TextChecks::fit(u"Hello", u""));
static_assert(!TextChecks::fit(u"Hello %1", u"Привет"));
static_assert(!TextChecks::fit(u"Hello %1", u"Привет %2"));
static_assert(!TextChecks::fit(u"Hello %2", u"Привет %2"));

TEST(Text, FollowsTheLanguageAtOnce) {
    UiText::loadLanguage(Languages::english);
    EXPECT_EQ(greeting("%2", "you"), "Hello %2, you");
    EXPECT_EQ(units(), StringList({"Hours", "Days"}));
    EXPECT_EQ(units.at(2), "");
    EXPECT_EQ(flags("T"), "On");
    EXPECT_EQ(flags("x"), "");

    UiText::loadLanguage(Languages::russian);
    EXPECT_EQ(greeting("%2", "ты"), "ты: привет, %2");
    EXPECT_EQ(units(), StringList({"Часы", "Дни"}));
    EXPECT_EQ(flags(), StringMap({{"F", "Выкл."}, {"T", "Вкл."}}));
}

TEST(Language, IsChosenByNameThenStoredThenLocaleThenDefault) {
    EXPECT_EQ(UiText::selectLanguage("Russian", "English"), "Russian");
    EXPECT_EQ(UiText::selectLanguage("", "Russian"), "Russian");
    EXPECT_EQ(UiText::selectLanguage("russian", "Russian"), "English");
    UiText::loadLanguage("Klingon");
    EXPECT_EQ(UiText::currentLanguage(), "English");

    EXPECT_EQ(UiText::languageForLocale("ru-RU"), "Russian");
    EXPECT_EQ(UiText::languageForLocale("uk"), "Russian");
    EXPECT_EQ(UiText::languageForLocale("de-DE"), "");
}

TEST(PluralText, ChoosesTheFormForTheCount) {
    const PluralText days({"1", "2", "5", "11"});
    UiText::loadLanguage(Languages::russian);
    for (const auto& [count, form] : std::map<unsigned, const char*>{{0, "5"},
                                                                     {1, "1"},
                                                                     {4, "2"},
                                                                     {5, "5"},
                                                                     {10, "5"},
                                                                     {11, "11"},
                                                                     {19, "11"},
                                                                     {20, "5"},
                                                                     {21, "1"},
                                                                     {22, "2"},
                                                                     {101, "1"},
                                                                     {111, "11"},
                                                                     {122, "2"}}) {
        EXPECT_EQ(days.form(count), form) << count;
    }
    EXPECT_EQ(days.format(21, "-"), "21-1");
    UiText::loadLanguage(Languages::english);
    EXPECT_EQ(days.form(1), "1");
    EXPECT_EQ(days.form(21), "5");
    EXPECT_EQ(PluralText({"day", "days", "days"}).format(1), "");
}

}  // namespace
}  // namespace vardex
