#include "runtime/element_text.h"

#include <QXmlStreamReader>
#include <algorithm>

namespace vardex {

String elementText(const String& answer, const String& path) {
    QXmlStreamReader reader(answer.mid(answer.indexOf(u'<')));
    const StringList wanted = path.split(u'/');
    StringList open;
    while (!reader.atEnd()) {
        const auto token = reader.readNext();
        if (token == QXmlStreamReader::EndElement) open.removeLast();
        if (token != QXmlStreamReader::StartElement) continue;
        open += reader.name().toString();
        if (open.size() < wanted.size() ||
            !std::equal(wanted.rbegin(), wanted.rend(), open.rbegin()))
            continue;
        const String text = reader.readElementText();
        return reader.hasError() ? String() : text.trimmed();
    }
    return {};
}

}  // namespace vardex
