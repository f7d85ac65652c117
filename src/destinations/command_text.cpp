#include "destinations/command_text.h"

#include <QFileInfo>
#include <QStandardPaths>

#include "runtime/files.h"

namespace vardex {

namespace {

struct Word {
    String text;
    int end = 0;  ///< in the text it came from
    bool isQuoted = false;
};

/// Words separated by spaces; a quoted part belongs to its word, whatever it contains.
std::vector<Word> wordsOf(const String& text) {
    std::vector<Word> words;
    bool inQuotes = false, inWord = false;
    for (int i = 0; i < text.size(); ++i) {
        if (text[i].isSpace() && !inQuotes) {
            inWord = false;
            continue;
        }
        if (!std::exchange(inWord, true)) words.emplace_back();
        Word& word = words.back();
        word.end = i + 1;
        if (text[i] == u'"') {
            inQuotes = !inQuotes;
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
