#pragma once

#include <cstdint>
#include <functional>
#include <optional>

#include "runtime/text.h"

namespace vardex {

/// The space on the archive's disk, shared by all who write there and the clean-up that makes room
/// for them.
namespace ArchiveSpace {

/// Megabytes of the disk that recordings must leave free.
void setReserveMb(std::uint32_t megabytes);
std::uint32_t reserveMb();

/// Free megabytes where the path lies, or would lie; nothing when the system does not say.
std::optional<std::int64_t> freeMb(const String& path);
/// Whether a new file may begin there: more than the reserve is free, or nobody knows. If not, the
/// clean-up is woken.
bool hasFreeSpace(const String& path);

/// Whoever writes recordings says how much it was. It is on the disk within two seconds. The
/// clean-up is woken when less is left above the reserve than the last two minutes took.
void reportWritten(const String& path, std::int64_t bytes);
/// What the last two minutes took.
std::int64_t recentlyWrittenMb();
/// Called from writing threads, at most once in ten seconds; must return at once and not come back
/// here. An empty function takes it back.
void onGettingLow(std::function<void()> wake);

}  // namespace ArchiveSpace

}  // namespace vardex
