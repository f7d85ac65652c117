#pragma once

#include <cstdint>

#include "runtime/text.h"

/// The byte twins of the text functions, for network protocols and files. ASCII letters only when
/// case is ignored.
namespace vardex {

int indexOf(const ByteString& bytes, const ByteString& needle, int from = 0);
int indexOfNoCase(const ByteString& bytes, const ByteString& needle, int from = 0);
ByteString substring(const ByteString& bytes, int start, int count = -1);
/// Without leading and trailing tabs, line feeds, carriage returns and blanks.
ByteString trimmed(const ByteString& bytes);
ByteString replaceAll(const ByteString& bytes, const ByteString& what, const ByteString& with);
/// The bytes behind the first `separator`; empty when there is none.
ByteString bytesAfter(const ByteString& bytes, const ByteString& separator);
/// All bytes when there is no `separator`.
ByteString bytesBefore(const ByteString& bytes, const ByteString& separator);
int findFirstNotOf(const ByteString& bytes, const ByteString& set, int from = 0);
int findLastNotOf(const ByteString& bytes, const ByteString& set);
std::int32_t toInt(const ByteString& bytes, std::int32_t fallback = 0);

/// The standard CRC-32, continuing from the value of the bytes before.
std::uint32_t crc32(const ByteString& bytes, std::uint32_t previous = 0);

/// Equal contents, in a time that does not tell where they differ.
bool equalConstantTime(const ByteString& a, const ByteString& b);

}  // namespace vardex
