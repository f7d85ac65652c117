#pragma once

#include <mutex>

#include "runtime/settings.h"

namespace vardex {

/// The settings of a live object: whoever applies settings leaves a pending copy here, and the
/// object's own thread makes it current when it is ready. Both are frozen copies.
template <class Node>
class SettingsPair {
public:
    void setPending(const SettingsNode& element) {
        const Node copy(element.frozenCopy());
        const std::lock_guard guard(mutex_);
        pending_ = copy;
        changed_ = true;
    }
    bool isChanged() const {
        const std::lock_guard guard(mutex_);
        return changed_;
    }
    /// False when there was nothing new.
    bool applyPending() {
        const std::lock_guard guard(mutex_);
        if (!changed_) return false;
        current_ = pending_;
        changed_ = false;
        return true;
    }
    Node current() const {
        const std::lock_guard guard(mutex_);
        return current_;
    }
    /// What is pending, or current when nothing is.
    Node latest() const {
        const std::lock_guard guard(mutex_);
        return changed_ ? pending_ : current_;
    }

private:
    mutable std::mutex mutex_;
    Node current_, pending_;
    bool changed_ = false;
};

}  // namespace vardex
