#pragma once

#include "runtime/name.h"
#include "runtime/text.h"

/// The language that the program speaks now. Every text follows it at once; windows read their
/// texts again when it changes.
namespace vardex {

/// Their names, as the settings store them.
namespace Languages {
inline constexpr Name english{u"English"};
inline constexpr Name russian{u"Russian"};
}  // namespace Languages

/// None until the first language is chosen: texts are empty then.
enum class Language { None, English, Russian };

namespace LanguageInfo {
String defaultLanguage();
StringList supportedLanguages();
/// From the first part of a locale ("ru" of "ru-RU") to the language for it; English needs no
/// entry.
StringMap languageByTag();
}  // namespace LanguageInfo

namespace UiText {

Language language();
/// Its name, as the settings store it; empty before the first choice.
String currentLanguage();

/// Chooses and loads: the given name, else the stored one, else what the user's locale asks for,
/// else the default. Returns the name of the chosen language.
String selectLanguage(const String& given, const String& stored = {});
/// A name that is no language's leaves everything as it is.
void loadLanguage(const String& name);
/// The name itself when it is exactly a language's name, else the default language.
String normalizeLanguage(const String& name);
/// For a locale like "ru-RU"; empty when it asks for none of ours in particular.
String languageForLocale(const String& locale);

}  // namespace UiText

}  // namespace vardex
