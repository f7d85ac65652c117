#include "platform/power.h"

#include <QDBusConnection>
#include <QDBusInterface>
#include <QDBusMessage>
#include <chrono>

#include "platform/linux/awake_desktop.h"
#include "runtime/log.h"

namespace vardex {

namespace {

class SystemPower : public Power {
public:
    bool scheduleReboot(int seconds) override {
        using namespace std::chrono;
        const auto when = system_clock::now() + std::chrono::seconds(seconds);
        QDBusInterface manager(u"org.freedesktop.login1"_s, u"/org/freedesktop/login1"_s,
                               u"org.freedesktop.login1.Manager"_s, QDBusConnection::systemBus());
        manager.setTimeout(5000);
        const QDBusMessage reply = manager.call(
            u"ScheduleShutdown"_s, u"reboot"_s,
            static_cast<qulonglong>(duration_cast<microseconds>(when.time_since_epoch()).count()));
        if (reply.type() != QDBusMessage::ErrorMessage) return true;
        writeLog(u"The computer cannot be restarted: %1"_s.arg(reply.errorMessage()));
        return false;
    }
    std::shared_ptr<void> keepAwake(const String& reason) override {
        return std::make_shared<AwakeDesktop>(reason);
    }
};

}  // namespace

std::unique_ptr<Power> makePower() { return std::make_unique<SystemPower>(); }

}  // namespace vardex
