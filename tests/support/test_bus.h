#pragma once

#include <QDBusConnection>
#include <QDBusVirtualObject>
#include <QProcess>
#include <QThread>

#include "runtime/text.h"

namespace vardex {

/// A bus of the test's own with one service on it, which answers on a thread of its own. The object
/// that speaks for all of the service's must live as long.
class TestBus {
public:
    TestBus();
    ~TestBus();

    const String& address() const { return address_; }
    /// A new connection each time.
    QDBusConnection connect(const String& name = {}) const;
    /// The connection is the service's own.
    void serve(const String& name, QDBusVirtualObject& service, QDBusConnection connection);

private:
    QProcess daemon_;
    QThread thread_;
    String address_;
};

}  // namespace vardex
