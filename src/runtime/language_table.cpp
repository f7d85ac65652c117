#include "runtime/language_table.h"

#include <QLocale>

namespace vardex {

StringList LanguageTable::userTagParts() {
    const StringList languages = QLocale::system().uiLanguages();
    return languages.isEmpty() || languages.first() == QStringLiteral("C")
               ? StringList()
               : languages.first().split(u'-');
}

String LanguageTable::userTag() { return userTagParts().value(0); }

bool LanguageTable::matchUserLanguage() {
    return StringList{QStringLiteral("ar"), QStringLiteral("he"), QStringLiteral("fa")}.contains(
        userTag());
}

}  // namespace vardex
