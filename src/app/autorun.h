#pragma once

#include "platform/service_control.h"
#include "runtime/name.h"

namespace vardex {

/// Lets the program run by itself: as a service of the user's, from the computer's start on, or
/// where there is no service manager, with the user's desktop.
class Autorun {
public:
    /// What the service manager calls the program.
    static constexpr Name kServiceName{u"vardex"};

    /// `arguments` go to the program at each start.
    Autorun(ServiceControl& services, StringList arguments);

    /// How the program describes itself to the service manager.
    UnitSpec unit() const;

    enum class Result {
        Done,
        OnlyWhileLoggedIn,  ///< the system refuses services without a log-in
        Failed,
    };
    Result switchOn() const;
    Result switchOff() const;
    /// What the user should know about it; empty when there is nothing.
    static String message(Result result);

private:
    String desktopFile() const;

    ServiceControl& services_;
    const StringList arguments_;
};

}  // namespace vardex
