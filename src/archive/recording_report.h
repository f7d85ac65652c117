#pragma once

#include <optional>

#include "runtime/text.h"

namespace vardex {

class EventQueue;

/// Tells the user when recording a source begins to fail, and when it works again.
class RecordingReport {
public:
    /// For every attempt; an empty failure means success. `events` may be null.
    void add(EventQueue* events, const String& sourceName, const String& failure);

private:
    std::optional<bool> works_;  ///< what was told last
};

}  // namespace vardex
