#include "app/updates/safe_names.h"

#include <QSet>

namespace vardex {

static bool isSafeName(const String& name) {
    constexpr qsizetype kLongestPart = 255;
    for (const String& part : name.split(u'/'))
        if (part.isEmpty() || part == u"."_s || part == u".."_s || part.contains(u'\\') ||
            part.contains(QChar(0)) || part.toUtf8().size() > kLongestPart)
            return false;
    return true;
}

bool areSafeNames(const StringList& names) {
    return QSet<String>(names.begin(), names.end()).size() == names.size() &&
           std::ranges::all_of(names, isSafeName);
}

}  // namespace vardex
