#include "platform/linux/awake_desktop.h"

#include "platform/linux/portal_talk.h"

namespace vardex {

static constexpr unsigned kSuspend = 4;  // of the things that the portal can prevent

AwakeDesktop::AwakeDesktop(const String& reason, OwnBus::Connect connect, Milliseconds retry)
    : reason_(reason),
      connect_(std::move(connect)),
      retry_(retry),
      thread_(u"awake"_s, [this](Thread& thread) { ask(thread.stopToken()); }) {
    thread_.start();
}

void AwakeDesktop::ask(const StopToken& stop) {
    const OwnBus bus(connect_);
    BusTalk portal(*bus, DesktopPortal::service, stop);
    portal.listenForService();
    portal.listen(DesktopPortal::request, u"Response"_s);
    while (!stop.stop_requested()) {
        const QDBusMessage answer =
            portal.call(DesktopPortal::path, u"org.freedesktop.portal.Inhibit"_s, u"Inhibit"_s,
                        {String(), kSuspend, QVariantMap{{u"reason"_s, reason_}}});
        bool isRefused = answer.type() == QDBusMessage::ErrorMessage;
        // A portal that comes, or comes back, knows nothing of it.
        while (const auto news =
                   portal.next(isRefused ? tickMs() + retry_.count() : BusTalk::kNever)) {
            if (news->member() != u"Response"_s) break;
            isRefused = news->arguments().value(0).toUInt() != 0;
        }
    }
}

}  // namespace vardex
