#include "texts/language.h"

#include <QLocale>
#include <atomic>

namespace vardex {

namespace {
std::atomic<Language> current{Language::None};
}  // namespace

String LanguageInfo::defaultLanguage() { return Languages::english; }

StringList LanguageInfo::supportedLanguages() { return {Languages::english, Languages::russian}; }

StringMap LanguageInfo::languageByTag() {
    return {{u"ru"_s, Languages::russian}, {u"uk"_s, Languages::russian}};
}

Language UiText::language() { return current; }

String UiText::currentLanguage() {
    switch (current.load()) {
        case Language::English:
            return Languages::english;
        case Language::Russian:
            return Languages::russian;
        case Language::None:
            break;
    }
    return {};
}

String UiText::selectLanguage(const String& given, const String& stored) {
    String candidate = given.isEmpty() ? stored : given;
    if (candidate.isEmpty())
        candidate = languageForLocale(QLocale::system().uiLanguages().value(0));
    const String chosen = normalizeLanguage(candidate);
    loadLanguage(chosen);
    return chosen;
}

String UiText::languageForLocale(const String& locale) {
    return LanguageInfo::languageByTag().value(textBefore(locale, u"-"_s));
}

void UiText::loadLanguage(const String& name) {
    if (name == Languages::english) current = Language::English;
    if (name == Languages::russian) current = Language::Russian;
}

String UiText::normalizeLanguage(const String& name) {
    return LanguageInfo::supportedLanguages().contains(name) ? name
                                                             : LanguageInfo::defaultLanguage();
}

}  // namespace vardex
