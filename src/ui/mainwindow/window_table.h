#pragma once

#include <functional>
#include <map>

#include "runtime/names.h"

namespace vardex {

class AppContext;
inline namespace framework {
class Window;
}

/// The windows that the main window opens but knows nothing of: settings, archive, schedule … A
/// command without an entry here is greyed out.
class WindowTable {
public:
    struct Request {
        AppContext& context;
        Window& owner;
        std::uint32_t sourceId = 0;  ///< the source that it is about; 0: none
    };
    /// What the window has done with the working settings.
    enum class Outcome {
        Cancelled,  ///< whatever it changed is to be forgotten
        Changed,    ///< they are to be applied and saved
    };
    /// Waits until the window has closed.
    using Open = std::function<Outcome(const Request&)>;

    void add(const String& command, Open open) { windows_[command] = std::move(open); }
    bool has(const String& command) const { return windows_.contains(command); }
    Outcome open(const String& command, const Request& request) const {
        const auto found = windows_.find(command);
        return found == windows_.end() ? Outcome::Cancelled : found->second(request);
    }

private:
    std::map<String, Open> windows_;
};

}  // namespace vardex
