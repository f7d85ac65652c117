#pragma once

#include <memory>
#include <vector>

namespace vardex {

class AppContext;

/// Something that runs beside the sources as long as the program does, and follows the settings:
/// the web server, the message queue, the search for cameras.
struct AppPart {
    virtual ~AppPart() = default;
    /// At the start, and after every change of the settings. Starts what they switch on.
    virtual void applySettings() = 0;
    /// Fills in what the settings keep for this part, just before they are saved.
    virtual void storeState() {}
    /// Ends everything that it runs, within a second or two. The next settings start it again.
    virtual void stop() = 0;
};

/// All of them, in the order in which they start. A new one is one line there.
std::vector<std::unique_ptr<AppPart>> makeAppParts(AppContext& context);

}  // namespace vardex
