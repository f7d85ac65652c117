#pragma once

#include "app/found_sources.h"
#include "app/settings_document.h"

namespace vardex {

/// Makes sources by itself for what the program finds. Each thing is dealt with once: a source that
/// the user deletes does not come back.
namespace AutoSetup {

/// True when at least one source was made; the settings then have to be applied.
bool createSources(SettingsDocument& settings, const FoundSources& found);

/// From now on these are known, without sources for them.
void remember(SettingsDocument& settings, const FoundSources& found);

}  // namespace AutoSetup

}  // namespace vardex
