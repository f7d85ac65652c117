#pragma once

#include <vector>

#include "runtime/text.h"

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

/// What there is to show, found by itself.
struct FoundSources {
    StringList attached{};  ///< names of cameras at this computer, each only once
    std::vector<FoundCamera> network{};
    StringList test{};  ///< for people without a camera, when they were asked for
    StringList pluginKinds{};
    bool hasScreen = false;
};

}  // namespace vardex
