#pragma once

#include "settings/source_settings.h"

/// Which commands a menu of the preview grid offers, in which order.
namespace vardex {

/// What is true at the moment the menu opens.
struct MenuFacts {
    bool anySourceOn = false, anySourceOff = false;
    bool puzzleOpen = false;

    // About the clicked source.
    bool hasPicture = false;
    bool hasTuner = false;
};

/// For a click beside the sources.
StringList generalMenu(const MenuFacts& facts);
/// For a click on a source; empty without one.
StringList sourceMenu(const SourceSettings& source, const MenuFacts& facts);

}  // namespace vardex
