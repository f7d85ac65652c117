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
    static QDBusConnection ofSession(const String& name) {
        return QDBusConnection::connectToBus(QDBusConnection::SessionBus, name);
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
