#include "ui/framework/custom_window.h"

#include <QPainter>

namespace vardex {
inline namespace framework {

CustomWindow::CustomWindow(Dialog& dialog, int id) : templateId_(id) {
    dialog.customWindows_.push_back(this);
}

CustomWindow::~CustomWindow() {
    // A control's widget belongs to its dialog, a window of its own to us.
    if (isValid() && !widget()->parentWidget()) delete widget();
}

void CustomWindow::create(Window* parent, const QRect& place) {
    auto* widget = new QWidget(parent ? parent->widget() : nullptr);
    widget->setGeometry(place);
    attach(widget);
}

void CustomWindow::attach(QWidget* widget) { setWidget(widget); }

void BufferedWindow::attach(QWidget* widget) {
    CustomWindow::attach(widget);
    if (!widget) return;
    // The buffer covers everything, so there is nothing to erase first.
    widget->setAttribute(Qt::WA_OpaquePaintEvent);
    resizeBuffer();
}

void BufferedWindow::resizeBuffer() {
    const double ratio = widget()->devicePixelRatioF();
    buffer_ = QImage((QSizeF(size()) * ratio).toSize(), QImage::Format_RGB32);
    buffer_.setDevicePixelRatio(ratio);
    buffer_.fill(widget()->palette().color(QPalette::Window));
    redraw();
    blit();
}

bool BufferedWindow::onPaint(QPainter& painter) {
    painter.drawImage(0, 0, buffer_);
    return true;
}

bool BufferedWindow::onSize(QSize) {
    resizeBuffer();
    return false;
}

}  // namespace framework
}  // namespace vardex
