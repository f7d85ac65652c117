#pragma once

#include "runtime/text.h"

namespace vardex {

/// How many live pictures a page of the window shows.
struct GridLayout {
    int columns = 1, rows = 1;
    int cells() const { return columns * rows; }
    bool operator==(const GridLayout&) const = default;
};

/// "3x2" is three columns and two rows; a text without an "x" is the smallest square that holds
/// `sources` cells, less its empty rows.
GridLayout parseGridLayout(const String& text, int sources);

}  // namespace vardex
