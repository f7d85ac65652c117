#include "platform/window_places.h"

#include <xcb/xcb.h>

#include <QAbstractNativeEventFilter>
#include <QGuiApplication>
#include <cstdlib>
#include <memory>

namespace vardex {

namespace {

class PlaceCorrection : public QAbstractNativeEventFilter {
public:
    bool nativeEventFilter(const QByteArray& type, void* message, qintptr*) override {
        constexpr std::uint8_t kByWindowManager = 0x80;
        if (type != "xcb_generic_event_t") return false;
        auto* event = static_cast<xcb_configure_notify_event_t*>(message);
        if (event->response_type == (XCB_CONFIGURE_NOTIFY | kByWindowManager)) correct(*event);
        return false;
    }

private:
    static void correct(xcb_configure_notify_event_t& event) {
        auto* display = qGuiApp->nativeInterface<QNativeInterface::QX11Application>();
        if (!display) return;
        xcb_connection_t* connection = display->connection();
        const xcb_window_t screen = xcb_setup_roots_iterator(xcb_get_setup(connection)).data->root;
        const std::unique_ptr<xcb_translate_coordinates_reply_t, decltype(&std::free)> place(
            xcb_translate_coordinates_reply(
                connection, xcb_translate_coordinates(connection, event.window, screen, 0, 0),
                nullptr),
            std::free);
        if (!place) return;
        event.x = place->dst_x;
        event.y = place->dst_y;
    }
};

}  // namespace

void correctWindowPlaces() {
    static PlaceCorrection correction;
    qGuiApp->installNativeEventFilter(&correction);
}

}  // namespace vardex
