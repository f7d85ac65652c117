#include "net/cookies.h"

namespace vardex {
namespace {

String withoutControls(String text) {
    return text.removeIf([](QChar c) { return c.unicode() < 32 || c.unicode() == 127; });
}

}  // namespace

void Cookies::parseHeaderLines(const String& header) {
    const String begin = u"Set-Cookie:"_s;
    for (const String& line : splitString(header, u"\n"_s, {.trim = true})) {
        if (!line.startsWith(begin, Qt::CaseInsensitive)) continue;
        const String record = textBefore(line.mid(begin.size()), u";"_s);
        const String name = withoutControls(textBefore(record, u"="_s).trimmed());
        if (name.isEmpty()) continue;
        removeByName(name);
        records_.push_back({name, withoutControls(textAfter(record, u"="_s).trimmed())});
    }
}

void Cookies::removeByName(const String& name) {
    std::erase_if(records_, [&](const Record& record) { return equalNoCase(record.name, name); });
}

String Cookies::headerLine() const {
    StringList pairs;
    for (const Record& record : records_) pairs.append(record.name + u'=' + record.value);
    return pairs.isEmpty() ? String() : u"Cookie: "_s + pairs.join(u"; "_s);
}

}  // namespace vardex
