#include "runtime/text_filters.h"

#include <algorithm>

namespace vardex {

bool hasNonLatin1(const String& text) {
    return std::any_of(text.begin(), text.end(), [](QChar c) { return c.unicode() > 255; });
}

String keepAllowedChars(const String& text) {
    String result;
    std::copy_if(text.begin(), text.end(), std::back_inserter(result),
                 [](QChar c) { return (c >= u'0' && c <= u'9') || c == u'+'; });
    return result;
}

String sanitizeText(const String& text) {
    String result = text;
    for (QChar& c : result)
        if (c.unicode() < 32 || c.unicode() == 127) c = u' ';
    while (result.contains(u"  "_s)) result.replace(u"  "_s, u" "_s);
    return result.trimmed();
}

}  // namespace vardex
