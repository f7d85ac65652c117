#include "ui/framework/window.h"

#include <QKeyEvent>
#include <QMouseEvent>
#include <QPainter>
#include <QResizeEvent>

namespace vardex {
inline namespace framework {

namespace {
/// Where a widget remembers the object that it belongs to.
constexpr const char* kOwner = "vardexWindow";

bool isInput(QEvent::Type type) {
    switch (type) {
        case QEvent::MouseButtonPress:
        case QEvent::MouseButtonRelease:
        case QEvent::MouseButtonDblClick:
        case QEvent::MouseMove:
        case QEvent::KeyPress:
        case QEvent::KeyRelease:
            return true;
        default:
            return false;
    }
}
}  // namespace

/// Lives in the widget and goes with it, or with the object that listens.
class EventForwarder : public QObject {
public:
    EventForwarder(QWidget* widget, Window* window) : QObject(widget), window_(window) {
        widget->setProperty(kOwner, QVariant::fromValue<void*>(window));
        widget->installEventFilter(this);
    }

protected:
    bool eventFilter(QObject*, QEvent* event) override { return window_->forward(event); }

private:
    Window* window_;
};

Window::~Window() { setWidget(nullptr); }

void Window::setWidget(QWidget* widget) {
    if (widget_ && forwarder_) widget_->setProperty(kOwner, {});
    delete forwarder_;
    widget_ = widget;
    if (!widget) return;
    widget->setMouseTracking(true);
    forwarder_ = new EventForwarder(widget, this);
}

void Window::releaseAll(QWidget* widget) {
    QList<QWidget*> widgets = widget->findChildren<QWidget*>();
    widgets.append(widget);
    for (QWidget* one : widgets) {
        if (one->property(kOwner).isValid()) of(one)->setWidget(nullptr);
    }
}

int Window::id() const { return widget_ ? widget_->objectName().toInt() : 0; }

void Window::show() {
    if (widget_) widget_->show();
}

void Window::hide() {
    if (widget_) widget_->hide();
}

void Window::invalidate(const QRect& part) {
    if (widget_) part.isNull() ? widget_->update() : widget_->update(part);
}

void Window::setCursor(Qt::CursorShape shape) {
    if (widget_) widget_->setCursor(shape);
}

Window* Window::parentWindow() const { return widget_ ? of(widget_->parentWidget()) : nullptr; }

int Window::notifyParent(int code, std::int64_t arg) {
    Window* parent = parentWindow();
    return parent ? parent->handleMessage({Msg::Notify, id(), code, this, arg}) : 0;
}

Window* Window::of(const QWidget* widget) {
    for (; widget; widget = widget->parentWidget()) {
        const QVariant owner = widget->property(kOwner);
        if (owner.isValid()) return static_cast<Window*>(owner.value<void*>());
    }
    return nullptr;
}

bool Window::forward(QEvent* event) {
    if (!widget_ || (isInput(event->type()) && !widget_->isEnabled())) return false;
    const auto mouse = [event] { return static_cast<QMouseEvent*>(event); };
    const auto key = [event] { return static_cast<QKeyEvent*>(event); };
    switch (event->type()) {
        case QEvent::Paint: {
            QPainter painter(widget_);
            return onPaint(painter);
        }
        case QEvent::Resize:
            return onSize(static_cast<QResizeEvent*>(event)->size());
        case QEvent::Move:
            return onMove(static_cast<QMoveEvent*>(event)->pos());
        case QEvent::MouseButtonPress:
            if (mouse()->button() == Qt::LeftButton) return onLButtonDown(mouse()->pos());
            return mouse()->button() == Qt::RightButton && onRButtonDown(mouse()->pos());
        case QEvent::MouseButtonRelease:
            if (mouse()->button() == Qt::LeftButton) return onLButtonUp(mouse()->pos());
            return mouse()->button() == Qt::RightButton && onRButtonUp(mouse()->pos());
        case QEvent::MouseButtonDblClick:
            return mouse()->button() == Qt::LeftButton && onLButtonDblClk(mouse()->pos());
        case QEvent::MouseMove:
            return onMouseMove(mouse()->pos());
        case QEvent::Leave:
            return onMouseLeave();
        case QEvent::KeyPress:
            if (key()->key() == Qt::Key_F1 && onHelpKey()) return true;
            if (onKeyDown(key()->key())) return true;
            return !key()->text().isEmpty() && onChar(key()->text());
        case QEvent::KeyRelease:
            return onKeyUp(key()->key());
        default:
            return false;
    }
}

}  // namespace framework
}  // namespace vardex
