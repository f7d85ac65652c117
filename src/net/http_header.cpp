#include "net/http_header.h"

#include <limits>

#include "runtime/bytes.h"

namespace vardex::HttpHeader {

End findEnd(const ByteString& bytes, qsizetype from) {
    for (qsizetype at = bytes.indexOf('\n', from); at >= 0; at = bytes.indexOf('\n', at + 1)) {
        qsizetype next = at + 1;
        if (next < bytes.size() && bytes[next] == '\r') ++next;
        if (next >= bytes.size() || bytes[next] != '\n') continue;
        return {at > from && bytes[at - 1] == '\r' ? at - 1 : at, next + 1};
    }
    return {};
}

ByteString value(const ByteString& header, const ByteString& name) {
    const qsizetype length = name.size();
    for (const ByteString& line : header.split('\n'))
        if (line.size() > length && line[length] == ':' &&
            line.first(length).compare(name, Qt::CaseInsensitive) == 0)
            return line.mid(length + 1).trimmed();
    return {};
}

std::int64_t contentLength(const ByteString& header) {
    constexpr auto kMost = std::numeric_limits<std::int64_t>::max();
    std::int64_t length = 0;
    for (const char digit : value(header, "Content-Length")) {
        if (digit < '0' || digit > '9') break;
        if (length > (kMost - 9) / 10) return kMost;
        length = length * 10 + (digit - '0');
    }
    return length;
}

ByteString parameter(const ByteString& value, const ByteString& name) {
    for (const ByteString& part : value.split(';')) {
        if (bytesBefore(part, "=").trimmed().toLower() != name.toLower()) continue;
        const ByteString text = bytesAfter(part, "=").trimmed();
        return text.size() > 1 && text.startsWith('"') && text.endsWith('"')
                   ? text.mid(1, text.size() - 2)
                   : text;
    }
    return {};
}

}  // namespace vardex::HttpHeader
