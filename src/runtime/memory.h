#pragma once

#include <unistd.h>

#include <cstdint>

namespace vardex {

/// The memory of this computer in bytes, without the part that the graphics card or the system
/// keeps: with 4 GB, some 3.5.
inline std::int64_t memoryBytes() {
    static const std::int64_t all = std::int64_t{sysconf(_SC_PHYS_PAGES)} * sysconf(_SC_PAGESIZE);
    return all;
}

}  // namespace vardex
