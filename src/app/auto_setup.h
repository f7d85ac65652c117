#pragma once

#include "app/settings_document.h"

namespace vardex {

/// A camera that answered the search in the local network.
struct FoundCamera {
    String name;
    String host;
    String urlTemplate;  ///< with "{HOST}" for the address

    String url() const;
    /// What the settings remember it by.
    String key() const;
    /// How it is shown, and found again: "name (host)".
    String label() const;
};

struct FoundThings {
    StringList devices;  ///< names of cameras at this computer, each only once
    std::vector<FoundCamera> cameras;
    StringList pluginKinds;
};

/// Makes sources by itself for what the program finds. Each thing is dealt with once: a source that
/// the user deletes does not come back.
namespace AutoSetup {

/// True when at least one source was made; the settings then have to be applied.
bool createSources(SettingsDocument& settings, const FoundThings& found);

/// From now on these are known, without sources for them.
void remember(SettingsDocument& settings, const FoundThings& found);

}  // namespace AutoSetup

}  // namespace vardex
