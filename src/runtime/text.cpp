#include "runtime/text.h"

#include <algorithm>
#include <limits>

namespace vardex {

namespace {

bool isBlank(QChar c) { return c == u'\t' || c == u'\n' || c == u'\r' || c == u' '; }

struct ParsedNumber {
    bool found = false;
    bool negative = false;
    std::uint64_t magnitude = 0;  // saturated well above every 32-bit range
};

ParsedNumber parseNumber(const String& text) {
    ParsedNumber number;
    int i = 0;
    while (i < text.size() && (isBlank(text[i]) || text[i] == u'\v' || text[i] == u'\f')) ++i;
    if (i < text.size() && (text[i] == u'-' || text[i] == u'+'))
        number.negative = text[i++] == u'-';
    for (; i < text.size() && text[i] >= u'0' && text[i] <= u'9'; ++i) {
        number.found = true;
        if (number.magnitude < (std::uint64_t{1} << 40))
            number.magnitude = number.magnitude * 10 + (text[i].unicode() - u'0');
    }
    return number;
}

}  // namespace

bool equalNoCase(const String& a, const String& b) {
    return a.compare(b, Qt::CaseInsensitive) == 0;
}

qsizetype findFirstOf(const String& text, const String& set, qsizetype from) {
    for (qsizetype i = std::max<qsizetype>(from, 0); i < text.size(); ++i)
        if (set.contains(text[i])) return i;
    return -1;
}

bool isBlank(const String& text) { return text.trimmed().isEmpty(); }

String textBefore(const String& text, const String& separator) {
    const auto at = text.indexOf(separator);
    return at < 0 ? text : text.left(at);
}

String textAfter(const String& text, const String& separator) {
    const auto at = text.indexOf(separator);
    return at < 0 ? String() : text.mid(at + separator.size());
}

String textBetween(const String& text, const String& open, const String& close, int from,
                   Qt::CaseSensitivity sensitivity) {
    if (open.isEmpty() || close.isEmpty() || from < 0) return {};
    const auto at = text.indexOf(open, from, sensitivity);
    if (at < 0) return {};
    const auto begin = at + open.size();
    const auto end = text.indexOf(close, begin, sensitivity);
    return end < 0 ? String() : text.mid(begin, end - begin);
}

StringList splitString(const String& text, const String& separator, SplitOptions options) {
    StringList parts;
    auto add = [&](String part) {
        if (options.trim) part = part.trimmed();
        if (!part.isEmpty() || !options.skipEmpty) parts.append(part);
    };
    qsizetype from = 0;
    for (auto at = text.indexOf(separator); at >= 0; at = text.indexOf(separator, from)) {
        add(text.mid(from, at - from));
        from = at + separator.size();
    }
    if (from < text.size() || text.isEmpty()) add(text.mid(from));
    return parts;
}

std::int32_t toInt(const String& text, std::int32_t fallback) {
    const ParsedNumber number = parseNumber(text);
    if (!number.found) return fallback;
    const auto limit = std::uint64_t{1} << 31;
    if (number.negative)
        return static_cast<std::int32_t>(-std::int64_t(std::min(number.magnitude, limit)));
    return static_cast<std::int32_t>(std::min(number.magnitude, limit - 1));
}

std::uint32_t toUnsigned(const String& text, std::uint32_t fallback) {
    const ParsedNumber number = parseNumber(text);
    if (!number.found) return fallback;
    const std::uint64_t limit = std::numeric_limits<std::uint32_t>::max();
    const auto value = static_cast<std::uint32_t>(std::min(number.magnitude, limit));
    return number.negative ? 0U - value : value;
}

bool toBool(const String& text) { return !text.isEmpty() && !u"0NF"_s.contains(text[0].toUpper()); }

std::vector<std::uint32_t> parseIdText(const String& text) {
    std::vector<std::uint32_t> ids;
    if (text.isEmpty()) return ids;
    for (const String& part : text.split(u',')) ids.push_back(toUnsigned(part));
    return ids;
}

String formatIds(const std::vector<std::uint32_t>& ids) {
    StringList parts;
    for (const std::uint32_t id : ids) parts.append(String::number(id));
    return parts.join(u',');
}

RectText parseRect(const String& text) {
    const StringList parts = splitString(text, u","_s);
    if (parts.size() != 4) return {};
    return {toInt(parts[0]), toInt(parts[1]), toInt(parts[2]), toInt(parts[3])};
}

String formatRectText(const RectText& rect) {
    return u"%1,%2,%3,%4"_s.arg(rect.left).arg(rect.top).arg(rect.right).arg(rect.bottom);
}

std::pair<int, int> parsePair(const String& text) {
    const StringList parts = splitString(text, u","_s);
    if (parts.size() != 2) return {0, 0};
    return {toInt(parts[0]), toInt(parts[1])};
}

String makeUniqueName(const String& base, const StringList& names) {
    for (int number = 1;; ++number) {
        const String name = base + String::number(number);
        if (!isNameTaken(name, {}, names)) return name;
    }
}

bool isNameTaken(const String& name, const String& before, const StringList& others) {
    return others.contains(name, name == before ? Qt::CaseSensitive : Qt::CaseInsensitive);
}

String withNote(const String& name, const String& note) { return name + u" ("_s + note + u')'; }

ByteString toByteString(const String& text) { return text.toUtf8(); }
String toString(const ByteString& bytes) { return String::fromUtf8(bytes); }

}  // namespace vardex
