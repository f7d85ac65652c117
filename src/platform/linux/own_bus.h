#pragma once

#include <QDBusConnection>
#include <atomic>
#include <functional>

#include "runtime/text.h"

namespace vardex {

/// A private connection to a bus. The desktop grants some wishes for as long as it lasts.
class OwnBus {
public:
    using Connect = std::function<QDBusConnection(const String& name)>;
    /// By its address: otherwise, the library would start a bus where there is none.
    static QDBusConnection ofSession(const String& name) {
        const String usual = u"unix:path=%1/bus"_s.arg(qEnvironmentVariable("XDG_RUNTIME_DIR"));
        return QDBusConnection::connectToBus(
            qEnvironmentVariable("DBUS_SESSION_BUS_ADDRESS", usual), name);
    }

    explicit OwnBus(const Connect& connect) : bus_(connect(name_)) {}
    ~OwnBus() { QDBusConnection::disconnectFromBus(name_); }
    OwnBus(const OwnBus&) = delete;
    OwnBus& operator=(const OwnBus&) = delete;
    const QDBusConnection& operator*() const { return bus_; }

private:
    static String newName() {
        static std::atomic<int> last{0};
        return u"vardex-%1"_s.arg(++last);
    }
    const String name_ = newName();
    const QDBusConnection bus_;
};

}  // namespace vardex
