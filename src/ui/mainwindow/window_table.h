#pragma once

#include <functional>
#include <map>

#include "runtime/text.h"

class QWidget;

namespace vardex {

class AppContext;

/// The windows that the main window opens but knows nothing of: settings, archive, schedule … A
/// command without an entry here is greyed out.
class WindowTable {
public:
    struct Request {
        AppContext& context;
        QWidget& owner;
        std::uint32_t sourceId = 0;  ///< the source that it is about; 0: none
    };
    /// Waits until the window has closed. True: the working settings are to be applied and saved;
    /// false: whatever it has changed in them is to be forgotten.
    using Open = std::function<bool(const Request&)>;
    /// New cameras wait while a window edits the settings. One that only shows something keeps
    /// nobody waiting.
    enum class Edits { Settings, Nothing };
    struct Entry {
        Open open;
        Edits edits = Edits::Settings;
    };

    void add(const String& command, Open open, Edits edits = Edits::Settings) {
        entries_[command] = {std::move(open), edits};
    }
    bool has(const String& command) const { return entries_.contains(command); }
    /// Null without one.
    const Entry* find(const String& command) const {
        const auto found = entries_.find(command);
        return found == entries_.end() ? nullptr : &found->second;
    }

private:
    std::map<String, Entry> entries_;
};

}  // namespace vardex
