#include "destinations/command_text.h"

#include <QFileInfo>
#include <QStandardPaths>

#include "runtime/files.h"

namespace vardex {

namespace {

struct Word {
    String text;
    qsizetype end = 0;  ///< in the text it came from
    bool isQuoted = false;
};

bool endsWord(const String& text, qsizetype at) { return at >= text.size() || text[at].isSpace(); }

/// Where the word ends that begins with a ' here; -1 if that is only an apostrophe.
qsizetype closingQuote(const String& text, qsizetype open) {
    qsizetype close = text.indexOf(u'\'', open + 1);
    while (close >= 0 && !endsWord(text, close + 1)) close = text.indexOf(u'\'', close + 1);
    return close;
}

/// Words separated by spaces; a quoted part belongs to its word, whatever it contains.
///
/// Commands in manuals are written for a shell: '{"a": "b"}' is one word, and so is
/// "{\"a\": \"b\"}". But the ' in "it's" is none of these quotes, and "C:\pics\" is a whole word.
std::vector<Word> wordsOf(const String& text) {
    std::vector<Word> words;
    bool inWord = false, inQuotes = false;
    bool inInnerQuotes = false;  // of the kind \"…\"
    for (qsizetype i = 0; i < text.size(); ++i) {
        if (text[i].isSpace() && !inQuotes) {
            inWord = false;
            continue;
        }
        if (!std::exchange(inWord, true)) {
            words.emplace_back();
            const qsizetype close = text[i] == u'\'' ? closingQuote(text, i) : -1;
            if (close >= 0) {
                words.back() = {text.mid(i + 1, close - i - 1), close + 1, true};
                i = close;
                continue;
            }
        }
        Word& word = words.back();
        const bool isEscaped =
            inQuotes && text.mid(i, 2) == u"\\\""_s && (inInnerQuotes || !endsWord(text, i + 2));
        if (isEscaped) {
            inInnerQuotes = !inInnerQuotes;
            ++i;
        }
        word.end = i + 1;
        if (text[i] == u'"' && !isEscaped) {
            inQuotes = !inQuotes;
            inInnerQuotes = false;
            word.isQuoted = true;
        } else {
            word.text += text[i];
        }
    }
    return words;
}

bool isScript(const String& path) {
    QFile file(path);
    return file.open(QFile::ReadOnly) && file.read(2) == "#!";
}

/// A script that is not executable is one, too: it is not meant to be shown as a document.
String programOf(const String& name) {
    if (!name.contains(u'/')) return QStandardPaths::findExecutable(name);
    const QFileInfo file(name);
    const bool isProgram = file.isFile() && (file.isExecutable() || isScript(name));
    return isProgram ? file.absoluteFilePath() : String();
}

}  // namespace

CommandText parseCommandText(const String& text) {
    const std::vector<Word> words = wordsOf(text);
    if (words.empty()) return {};
    std::size_t used = 1;
    String target = words.front().text;
    // "/home/me/my alarm.sh now": the longest beginning that is a file.
    for (std::size_t count = words.front().isQuoted ? 1 : words.size(); count > 1; --count) {
        const String candidate = text.left(words[count - 1].end).trimmed();
        if (!FileTools::exists(candidate)) continue;
        target = candidate;
        used = count;
        break;
    }
    const String program = programOf(target);
    CommandText command{program.isEmpty() ? target : program, {}, !program.isEmpty()};
    for (; used < words.size(); ++used) command.arguments += words[used].text;
    return command;
}

}  // namespace vardex
