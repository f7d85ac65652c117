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
    /// Removes the service, and nothing else.
    void uninstallService();
    /// What uninstall() deletes; empty when this program is the system's and not ours to remove.
    static StringList programFiles();
    /// Removes the service and the program, whose other instances of this user end. False when some
    /// of it stays.
    bool uninstall();

    /// For a program that somebody, not the service manager, started as the service: has the
    /// manager start it, installed first when need be. False when it does not run then, and when
    /// the one that is installed serves another data folder.
    bool handOver();

private:
    ServiceControl& services_;
    Processes& processes_;
    const Autorun autorun_;
};

}  // namespace vardex
