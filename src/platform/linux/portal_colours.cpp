#include "platform/linux/portal_colours.h"

#include <QDBusVariant>

#include "platform/desktop_colours.h"
#include "platform/linux/portal_talk.h"
#include "runtime/gui_post.h"

namespace vardex {

namespace {

constexpr Name kSettings{u"org.freedesktop.portal.Settings"};
constexpr unsigned kDark = 1;  // of the colours that people can prefer

/// Some desktops start their portal only when a program first needs it. Once is enough: started
/// again after it has ended, it would outlive the desktop at each log-out.
void startPortal(const QDBusConnection& connection, const StopToken& stop) {
    const String bus = u"org.freedesktop.DBus"_s;
    BusTalk(connection, bus, stop)
        .call(u"/org/freedesktop/DBus"_s, bus, u"StartServiceByName"_s,
              {String(DesktopPortal::service), 0U});
}

}  // namespace

PortalColours::PortalColours(std::function<void(bool)> tell, OwnBus::Connect connect,
                             Milliseconds retry)
    : tell_(std::move(tell)),
      connect_(std::move(connect)),
      retry_(retry),
      thread_(u"colours"_s, [this](Thread& thread) { follow(thread.stopToken()); }) {
    thread_.start();
}

void PortalColours::follow(const StopToken& stop) {
    const OwnBus bus(connect_);
    BusTalk portal(*bus, DesktopPortal::service, stop);
    portal.listenForService();
    portal.listen(kSettings, u"SettingChanged"_s);
    startPortal(*bus, stop);
    bool wasDark = false;
    while (!stop.stop_requested()) {
        // There is a newer method, which older portals do not have.
        const QDBusMessage answer =
            portal.call(DesktopPortal::path, kSettings, u"Read"_s,
                        {u"org.freedesktop.appearance"_s, u"color-scheme"_s});
        const bool isAnswered = answer.type() == QDBusMessage::ReplyMessage;
        if (isAnswered) {
            const QVariant wrapped = answer.arguments().value(0).value<QDBusVariant>().variant();
            const bool isDark = wrapped.value<QDBusVariant>().variant().toUInt() == kDark;
            if (isDark != std::exchange(wasDark, isDark)) tell_(isDark);
        }
        portal.next(isAnswered ? BusTalk::kNever : tickMs() + retry_.count());
    }
}

std::shared_ptr<void> followDesktopColours(std::function<void(bool isDark)> tell) {
    return std::make_shared<PortalColours>(
        [tell = std::move(tell)](bool isDark) { postToGui([=] { tell(isDark); }); });
}

}  // namespace vardex
