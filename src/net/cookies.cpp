#include "net/cookies.h"

namespace vardex {
namespace {

String withoutControls(String text) {
    return text.removeIf([](QChar c) { return c.unicode() < 32 || c.unicode() == 127; });
}

}  // namespace

void Cookies::parseHeaderLines(const String& header) {
    const String begin = QStringLiteral("Set-Cookie:");
    for (const String& line : splitString(header, QStringLiteral("\n"), {.trim = true})) {
        if (!line.startsWith(begin, Qt::CaseInsensitive)) continue;
        const String record = textBefore(line.mid(begin.size()), QStringLiteral(";"));
        const String name = withoutControls(trimmed(textBefore(record, QStringLiteral("="))));
        if (name.isEmpty()) continue;
        removeByName(name);
        records_.push_back(
            {name, withoutControls(trimmed(textAfter(record, QStringLiteral("="))))});
    }
}

void Cookies::removeByName(const String& name) {
    std::erase_if(records_, [&](const Record& record) { return equalNoCase(record.name, name); });
}

String Cookies::headerLine() const {
    StringList pairs;
    for (const Record& record : records_) pairs.append(record.name + u'=' + record.value);
    return pairs.isEmpty() ? String()
                           : QStringLiteral("Cookie: ") + pairs.join(QStringLiteral("; "));
}

}  // namespace vardex
