#include "platform/linux/service_screen.h"

#include <QProcess>

#include "platform/linux/bus_talk.h"
#include "platform/linux/x11_screen.h"

namespace vardex {

namespace {

/// The value of a line "NAME=value".
String valueOf(const StringList& environment, const String& name) {
    for (const String& line : environment)
        if (line.startsWith(name + u'=')) return line.mid(name.size() + 1);
    return {};
}

class ServiceScreenView : public ScreenView {
public:
    ServiceScreenView(std::shared_ptr<LaterDesktop> desktop, Milliseconds retry)
        : desktop_(std::move(desktop)), retry_(retry) {}

    PicturePtr grab(const StopToken& stop) override {
        std::shared_ptr<ScreenView> view = shown();
        if (!view) {
            if (hasLooked_.exchange(true)) pause(stop, retry_);
            const auto found = desktop_->find(stop);
            show(view = found ? found->watch() : nullptr);
        }
        PicturePtr picture = view ? view->grab(stop) : nullptr;
        if (picture) hasLooked_ = false;
        // After a log-out, the next desktop may be another one.
        if (!picture && !stop.stop_requested() && !isRefused()) show(nullptr);
        return picture;
    }
    bool isRefused() const override {
        const auto view = shown();
        return view && view->isRefused();
    }
    bool isAway() const override { return !shown(); }

private:
    std::shared_ptr<ScreenView> shown() const {
        const std::lock_guard guard(mutex_);
        return view_;
    }
    void show(std::shared_ptr<ScreenView> view) {
        const std::lock_guard guard(mutex_);
        view_.swap(view);
    }

    const std::shared_ptr<LaterDesktop> desktop_;
    const Milliseconds retry_;
    std::atomic<bool> hasLooked_{false};
    mutable std::mutex mutex_;
    std::shared_ptr<ScreenView> view_;
};

}  // namespace

std::shared_ptr<ScreenGrabber> LaterDesktop::find(const StopToken& stop) const {
    const String manager = u"org.freedesktop.systemd1"_s;
    const OwnBus bus(connect_);
    const QVariant known =
        BusTalk(*bus, manager, stop)
            .property(u"/org/freedesktop/systemd1"_s, manager + u".Manager"_s, u"Environment"_s);
    // Not every desktop tells the manager where it is.
    for (const StringList& environment : {known.toStringList(), QProcess::systemEnvironment()}) {
        const bool isX11 = valueOf(environment, u"XDG_SESSION_TYPE"_s) == u"x11"_s;
        if (!isX11 && !valueOf(environment, u"WAYLAND_DISPLAY"_s).isEmpty()) return wayland_;
        if (const String display = valueOf(environment, u"DISPLAY"_s); !display.isEmpty())
            return std::make_shared<X11ScreenGrabber>(
                XDisplay{display, valueOf(environment, u"XAUTHORITY"_s)});
    }
    return nullptr;
}

std::shared_ptr<ScreenView> ServiceScreenGrabber::watch() {
    return std::make_shared<ServiceScreenView>(desktop_, retry_);
}

}  // namespace vardex
