#pragma once

#include <QDir>
#include <QFileInfo>

#include "runtime/text.h"

namespace vardex {

/// A folder on a removable disk that is not plugged in.
inline String missingDisk() {
    return u"/media/"_s + QFileInfo(QDir::homePath()).owner() + u"/missing"_s;
}

}  // namespace vardex
