#include "runtime/base64.h"

#include <algorithm>

namespace vardex {

namespace {

QByteArray::Base64Options optionsFor(Base64Codec::Alphabet alphabet) {
    return (alphabet == Base64Codec::Alphabet::Url ? QByteArray::Base64UrlEncoding
                                                   : QByteArray::Base64Encoding) |
           QByteArray::OmitTrailingEquals;
}

}  // namespace

ByteString Base64Codec::encode(const ByteString& bytes, Lines lines) const {
    const ByteString symbols = bytes.toBase64(optionsFor(alphabet_));
    if (lines == Lines::One) return symbols;
    constexpr qsizetype kLine = 60;
    ByteString text;
    for (qsizetype at = 0; at == 0 || at < symbols.size(); at += kLine)
        text += symbols.mid(at, kLine) + "\r\n";
    return text;
}

ByteString Base64Codec::decode(const ByteString& text) const {
    return ByteString::fromBase64(text, optionsFor(alphabet_));  // skips foreign characters
}

}  // namespace vardex
