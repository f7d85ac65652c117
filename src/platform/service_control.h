#pragma once

#include <memory>

#include "runtime/text.h"

namespace vardex {

struct UnitSpec {
    String name;         ///< "vardex"
    String description;  ///< "Vardex"
    String program;
    StringList arguments;
    /// The path that VARDEX_SERVICES names for it; empty: what was installed before keeps its own.
    String servicesFile{};
};

/// The user's service manager. Every operation answers false where there is none.
struct ServiceControl {
    virtual ~ServiceControl() = default;
    virtual bool isAvailable() = 0;
    virtual bool installed(const String& name) = 0;
    /// Whether the service is installed with these arguments.
    virtual bool runsWith(const UnitSpec& unit) = 0;
    /// What follows this beginning of the installed service's last argument; empty: it is none.
    virtual String lastArgument(const String& name, const String& beginning) = 0;
    virtual bool running(const String& name) = 0;
    /// Also when it is installed already. From then on it starts with the user's other services.
    virtual bool install(const UnitSpec& unit) = 0;
    virtual bool enable(const String& name, bool on) = 0;
    /// False when it runs already.
    virtual bool start(const String& name) = 0;
    virtual bool stop(const String& name) = 0;
    virtual bool remove(const String& name) = 0;
    /// Lets the user's services run from the computer's start on, without a log-in.
    virtual bool enableLingering() = 0;

    // For the program that runs as the service:
    virtual bool startedByManager() = 0;
    virtual void notifyReady() = 0;
};

std::unique_ptr<ServiceControl> makeServiceControl();

}  // namespace vardex
