#pragma once

#include "app/autorun.h"
#include "platform/processes.h"

namespace vardex {

/// What the service switches of the command line do.
class ServiceSetup {
public:
    ServiceSetup(ServiceControl& services, Processes& processes, StringList arguments);

    Autorun::Result install() const { return autorun_.switchOn(); }
    Autorun::Result disable() const { return autorun_.switchOff(); }
    /// Also ends this user's other instances of the program and removes its file, unless the system
    /// installed it. False when the file stays.
    bool uninstall();

    /// For a program that somebody, not the service manager, started as the service: has the
    /// manager start it, installed first when need be. False when it does not run then, and when
    /// the one that is installed serves another data folder.
    bool handOver(const String& startArgument);

private:
    bool removeProgram();

    ServiceControl& services_;
    Processes& processes_;
    const Autorun autorun_;
};

}  // namespace vardex
