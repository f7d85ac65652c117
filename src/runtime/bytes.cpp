#include "runtime/bytes.h"

#include <openssl/crypto.h>
#include <zlib.h>

#include <algorithm>

namespace vardex {

int indexOf(const ByteString& bytes, const ByteString& needle, int from) {
    if (needle.isEmpty() || from < 0 || from > bytes.size()) return -1;
    return static_cast<int>(bytes.indexOf(needle, from));
}

int indexOfNoCase(const ByteString& bytes, const ByteString& needle, int from) {
    if (needle.isEmpty() || from < 0 || from > bytes.size()) return -1;
    auto sameLetter = [](char a, char b) {
        auto lower = [](char c) { return c >= 'A' && c <= 'Z' ? char(c + 32) : c; };
        return lower(a) == lower(b);
    };
    const auto at =
        std::search(bytes.begin() + from, bytes.end(), needle.begin(), needle.end(), sameLetter);
    return at == bytes.end() ? -1 : static_cast<int>(at - bytes.begin());
}

ByteString substring(const ByteString& bytes, int start, int count) {
    if (start >= bytes.size() || count == 0) return {};
    return bytes.mid(std::max(start, 0), count);
}

ByteString trimmed(const ByteString& bytes) {
    static const ByteString blanks("\t\n\r ");
    const int begin = findFirstNotOf(bytes, blanks);
    return begin < 0 ? ByteString() : bytes.mid(begin, findLastNotOf(bytes, blanks) - begin + 1);
}

ByteString replaceAll(const ByteString& bytes, const ByteString& what, const ByteString& with) {
    if (bytes.isEmpty() || what.isEmpty() || what == with) return bytes;
    ByteString result = bytes;
    return result.replace(what, with);
}

ByteString bytesAfter(const ByteString& bytes, const ByteString& separator) {
    const int at = indexOf(bytes, separator);
    return at < 0 ? ByteString() : bytes.mid(at + separator.size());
}

ByteString bytesBefore(const ByteString& bytes, const ByteString& separator) {
    const int at = indexOf(bytes, separator);
    return at < 0 ? bytes : bytes.left(at);
}

int findFirstNotOf(const ByteString& bytes, const ByteString& set, int from) {
    for (int i = std::max(from, 0); i < bytes.size(); ++i)
        if (!set.contains(bytes[i])) return i;
    return -1;
}

int findLastNotOf(const ByteString& bytes, const ByteString& set) {
    for (int i = static_cast<int>(bytes.size()) - 1; i >= 0; --i)
        if (!set.contains(bytes[i])) return i;
    return -1;
}

std::int32_t toInt(const ByteString& bytes, std::int32_t fallback) {
    return toInt(String::fromLatin1(bytes), fallback);
}

std::uint32_t crc32(const ByteString& bytes, std::uint32_t previous) {
    return static_cast<std::uint32_t>(::crc32_z(previous,
                                                reinterpret_cast<const Bytef*>(bytes.constData()),
                                                static_cast<z_size_t>(bytes.size())));
}

bool equalConstantTime(const ByteString& a, const ByteString& b) {
    return a.size() == b.size() &&
           CRYPTO_memcmp(a.constData(), b.constData(), static_cast<std::size_t>(a.size())) == 0;
}

}  // namespace vardex
