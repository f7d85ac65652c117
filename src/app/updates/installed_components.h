#pragma once

#include "runtime/datetime.h"

namespace vardex {

/// What updates have put into the folder of a version, beside the program itself. Lies there, so
/// that it changes together with what it describes.
struct InstalledComponents {
    DateTime date;       ///< of the last update
    StringMap versions;  ///< by the component's name

    /// Empty when there is no such file.
    static InstalledComponents read(const String& versionFolder);
    bool write(const String& versionFolder) const;
};

}  // namespace vardex
