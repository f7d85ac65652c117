#pragma once

#include "platform/linux/bus_talk.h"

namespace vardex {

/// What the desktop's portal is asked for, until it shows the screen.
class PortalTalk {
public:
    PortalTalk(const QDBusConnection& bus, const StopToken& stop);

    /// Whether the desktop has a portal that shows the screen.
    bool canShowScreen();

    struct Stream {
        int fd = -1;  ///< a connection to PipeWire, which the caller closes
        unsigned node = 0;
        String permission{};  ///< spares people the question next time
    };
    enum class Outcome { Shown, Refused, Failed };
    /// Waits for as long as people take to answer.
    Outcome showScreen(const String& permission, Stream& stream);
    /// Waits until the desktop ends it, or the stop comes.
    void waitForEnd();

private:
    /// What the portal answers behind a call; the code 0 means yes, 1 no.
    struct Response {
        unsigned code = 2;
        QVariantMap results{};
    };
    Response ask(const String& method, QVariantList arguments, QVariantMap options);

    BusTalk portal_;
    StopToken stop_;
    int questions_ = 0;
};

}  // namespace vardex
