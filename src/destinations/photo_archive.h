#pragma once

#include "archive/saving_failure.h"

namespace vardex {

/// Writes the single pictures of the archive.
namespace PhotoArchive {

/// A new picture's path: it is named after its tick.
String pathOf(const String& folder, std::int64_t tick);

struct Result {
    String path;  ///< the new picture; empty when there is none
    std::optional<SavingFailure> failure{};
};
/// Never replaces a picture. Empty bytes mean a damaged one.
Result store(const String& folder, std::int64_t tick, const ByteString& jpeg);

/// Gives a file the time of its picture, which may have waited for the disk. Some disks refuse.
void setTime(const String& path, std::int64_t tick);

}  // namespace PhotoArchive

}  // namespace vardex
