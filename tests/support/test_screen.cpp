#include "support/test_screen.h"

#include <xcb/xcb.h>

#include "runtime/files.h"
#include "runtime/paths.h"

namespace vardex {

TestScreen::TestScreen(QSize size, const String& keys)
    : size_(size), displayBefore_(qgetenv("DISPLAY")) {
    StringList arguments{u"-displayfd"_s,
                         u"1"_s,
                         u"-screen"_s,
                         u"0"_s,
                         u"%1x%2x24"_s.arg(size.width()).arg(size.height()),
                         u"-nolisten"_s,
                         u"tcp"_s,
                         u"-noreset"_s};
    if (!keys.isEmpty()) arguments += {u"-auth"_s, keys};
    server_.start(u"Xvfb"_s, arguments);
    while (!server_.canReadLine())
        if (!server_.waitForReadyRead(10000)) return;
    display_ = ":" + server_.readLine().trimmed();
    qputenv("DISPLAY", display_);
    draw();
}

TestScreen::~TestScreen() {
    qputenv("DISPLAY", displayBefore_);
    server_.terminate();
    server_.waitForFinished(5000);
}

void TestScreen::draw() const {
    xcb_connection_t* connection = xcb_connect(display_.constData(), nullptr);
    const xcb_screen_t* screen = xcb_setup_roots_iterator(xcb_get_setup(connection)).data;
    const xcb_gcontext_t pen = xcb_generate_id(connection);
    xcb_create_gc(connection, pen, screen->root, 0, nullptr);
    const auto width = std::uint16_t(size_.width()), height = std::uint16_t(size_.height());
    const auto right = std::int16_t(width / 2), bottom = std::int16_t(height / 2);
    const std::pair<std::uint32_t, xcb_rectangle_t> parts[] = {
        {0xFFFFFF, {0, 0, width, height}},
        {0xFF0000, {0, 0, std::uint16_t(right), std::uint16_t(bottom)}},
        {0x0000FF, {right, bottom, std::uint16_t(right), std::uint16_t(bottom)}}};
    for (const auto& [color, rectangle] : parts) {
        xcb_change_gc(connection, pen, XCB_GC_FOREGROUND, &color);
        xcb_poly_fill_rectangle(connection, screen->root, pen, 1, &rectangle);
    }
    free(xcb_get_input_focus_reply(connection, xcb_get_input_focus(connection), nullptr));
    xcb_disconnect(connection);
}

QImage TestScreen::picture() const {
    xcb_connection_t* connection = xcb_connect(display_.constData(), nullptr);
    const xcb_screen_t* screen = xcb_setup_roots_iterator(xcb_get_setup(connection)).data;
    xcb_get_image_reply_t* reply = xcb_get_image_reply(
        connection,
        xcb_get_image(connection, XCB_IMAGE_FORMAT_Z_PIXMAP, screen->root, 0, 0,
                      std::uint16_t(size_.width()), std::uint16_t(size_.height()), ~0U),
        nullptr);
    const QImage picture = reply ? QImage(xcb_get_image_data(reply), size_.width(), size_.height(),
                                          QImage::Format_RGB32)
                                       .copy()
                                 : QImage();
    free(reply);
    xcb_disconnect(connection);
    return picture;
}

void useTestScanner() {
    const String folder = Paths::temporary() + u"/sane"_s;
    FileTools::writeFile(folder + u"/dll.conf"_s, "test\n");
    FileTools::writeFile(folder + u"/test.conf"_s,
                         "number_of_devices 1\nmode Gray\ndepth 8\nresolution 50\n"
                         "resolution_min 1\nresolution_max 1200\nresolution_quant 1\n"
                         "geometry_min 0\ngeometry_max 200\ngeometry_quant 1\n"
                         "tl_x 0\ntl_y 0\nbr_x 80\nbr_y 100\ntest-picture \"Color pattern\"\n");
    qputenv("SANE_CONFIG_DIR", toByteString(folder));
}

}  // namespace vardex
