#pragma once

#include "runtime/text.h"

namespace vardex {

/// The language that the user's system speaks.
class LanguageTable {
public:
    /// "en", "ru" …; empty when the system names none.
    static String userTag();
    /// The whole tag in its parts: language, script, country.
    static StringList userTagParts();
    /// True for languages that are written from right to left.
    static bool matchUserLanguage();
};

}  // namespace vardex
