#pragma once

#include <QDBusConnection>
#include <QDBusVirtualObject>
#include <mutex>

#include "support/test_bus.h"

namespace vardex {

/// A stand-in for the system's network service, on a bus of its own. It dials nothing.
class FakeNetworkManager {
public:
    struct Entry {
        String name;
        String kind = u"gsm"_s;
        /// Why it fails, as the service numbers it; 0: it does not. kForEver: nobody answers.
        unsigned fault = 0;
        String login = u"stored"_s, password = u"hidden"_s;
        String parent = u"eth0"_s;  ///< empty: takes over the card "eth0" itself
    };
    static constexpr unsigned kForEver = 1000;

    explicit FakeNetworkManager(std::vector<Entry> entries);
    ~FakeNetworkManager();

    /// For DBUS_SYSTEM_BUS_ADDRESS.
    const String& busAddress() const { return bus_.address(); }
    QDBusConnection connect() const { return bus_.connect(); }

    /// As another program does.
    void dialBySomebodyElse(const String& name);
    /// The lines that are up.
    StringList lines() const;
    /// "dial Work me secret", "hang up Work", in their order.
    StringList history() const;

private:
    class Service;

    std::unique_ptr<Service> service_;
    TestBus bus_;  ///< goes first, with its thread
};

}  // namespace vardex
