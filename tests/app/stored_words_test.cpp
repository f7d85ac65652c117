#include <gtest/gtest.h>

#include <QDirIterator>
#include <QRegularExpression>
#include <QXmlStreamReader>

#include "runtime/files.h"

namespace vardex {
namespace {

/// The words that the settings' headers declare, and whether each is a flag written as a letter.
QMap<String, bool> declaredWords() {
    const QRegularExpression declaration(
        QStringLiteral("constexpr (?:Name|Key) \\w+ ?\\{ ?u\"(.+?)\"(, FlagForm::Letter)?"));
    StringList headers{VARDEX_SOURCES "/src/runtime/settings.h"};
    QDirIterator more(VARDEX_SOURCES "/src/settings", {"*.h"});
    while (more.hasNext()) headers.append(more.next());
    QMap<String, bool> words;
    for (const String& header : headers) {
        const String text = toString(FileTools::readFile(header));
        for (auto found = declaration.globalMatch(text); found.hasNext();) {
            const QRegularExpressionMatch word = found.next();
            words.insert(word.captured(1), !word.captured(2).isEmpty());
        }
    }
    return words;
}

/// A word that stands in people's files is never renamed, nor is a flag written otherwise: the
/// document holds everything that the first version stored.
TEST(StoredWords, AreStillKnown) {
    const QMap<String, bool> declared = declaredWords();
    QXmlStreamReader document(FileTools::readFile(VARDEX_SOURCES "/tests/app/first_version.xml"));
    const auto isKnown = [&](const String& word) {
        EXPECT_TRUE(declared.contains(word)) << word.toStdString();
    };
    int flags = 0;
    while (!document.atEnd()) {
        if (document.readNext() != QXmlStreamReader::StartElement) continue;
        const String element = document.name().toString();
        if (element == "Item") continue;
        if (element != "List") isKnown(element);
        for (const QXmlStreamAttribute& attribute : document.attributes()) {
            const String key = attribute.name().toString(), value = attribute.value().toString();
            if (key != "key") isKnown(key);
            if (StringList{"key", "type", "periodicity", "sourceState"}.contains(key))
                isKnown(value);
            const bool isLetter = value == "T" || value == "F";
            EXPECT_EQ(declared.value(key), isLetter) << key.toStdString();
            flags += isLetter;
        }
    }
    EXPECT_FALSE(document.hasError()) << document.errorString().toStdString();
    EXPECT_EQ(flags, 7);
}

}  // namespace
}  // namespace vardex
