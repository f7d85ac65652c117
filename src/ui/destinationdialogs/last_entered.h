#pragma once

#include <vector>

#include "runtime/settings.h"

namespace vardex {

/// What the user entered last in a window, for the next destination that has nothing there yet.
class LastEntered {
public:
    LastEntered(SettingsNode windowState, std::vector<Key> keys)
        : state_(std::move(windowState)), keys_(std::move(keys)) {}

    void fillGaps(SettingsNode destination) const {
        for (const Key& key : keys_)
            if (destination.attribute(key).isEmpty())
                destination.setAttribute(key, state_.attribute(key));
    }
    void keep(const SettingsNode& destination) {
        for (const Key& key : keys_) state_.setAttribute(key, destination.attribute(key));
    }

private:
    SettingsNode state_;
    std::vector<Key> keys_;
};

}  // namespace vardex
