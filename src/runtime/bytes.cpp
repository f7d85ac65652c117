#include "runtime/bytes.h"

#include <openssl/crypto.h>
#include <zlib.h>

#include <algorithm>

namespace vardex {

qsizetype indexOfNoCase(const ByteString& bytes, const ByteString& needle) {
    if (needle.isEmpty()) return -1;
    auto sameLetter = [](char a, char b) {
        auto lower = [](char c) { return c >= 'A' && c <= 'Z' ? char(c + 32) : c; };
        return lower(a) == lower(b);
    };
    const auto at =
        std::search(bytes.begin(), bytes.end(), needle.begin(), needle.end(), sameLetter);
    return at == bytes.end() ? -1 : at - bytes.begin();
}

ByteString bytesAfter(const ByteString& bytes, const ByteString& separator) {
    const auto at = bytes.indexOf(separator);
    return at < 0 ? ByteString() : bytes.mid(at + separator.size());
}

ByteString bytesBefore(const ByteString& bytes, const ByteString& separator) {
    const auto at = bytes.indexOf(separator);
    return at < 0 ? bytes : bytes.left(at);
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
