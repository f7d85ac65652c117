#pragma once

#include <QRect>

#include "runtime/text.h"

class QPainter;

namespace vardex {

class SkinElement;

/// The window that skin elements live in, as they see it.
struct SkinHost {
    virtual ~SkinHost() = default;
    /// The element wants to be drawn again.
    virtual void redrawElement(const SkinElement& element) = 0;
    /// Gives all mouse input to the element until it is released. False when another one has it.
    virtual bool pressElement(SkinElement& element) = 0;
    virtual void releaseElement(SkinElement& element) = 0;
    /// The element was clicked.
    virtual void raiseSkinCommand(const String& name) = 0;
};

/// Something that the skin put into the window: drawn by the window, fed with its mouse and keys.
class SkinElement {
public:
    SkinElement(SkinHost& host, String name) : host_(host), name_(std::move(name)) {}
    virtual ~SkinElement() = default;
    SkinElement(const SkinElement&) = delete;
    SkinElement& operator=(const SkinElement&) = delete;

    /// The command that it stands for.
    const String& name() const { return name_; }
    const QRect& place() const { return place_; }
    bool isVisible() const { return visible_; }
    bool isEnabled() const { return enabled_; }
    bool isFocused() const { return focused_; }
    bool isTabStop() const { return tabStop_; }
    void setTabStop(bool tabStop) { tabStop_ = tabStop; }

    /// The place in a window of the reference size, and by how much of the window's growth its x,
    /// y, width and height change, in percent.
    struct Anchor {
        QRect place;
        QSize reference;
        int x = 0, y = 0, width = 0, height = 0;
    };
    void setAnchor(const Anchor& anchor) { anchor_ = anchor; }
    /// Takes its place in a window of that size.
    void anchorTo(QSize window);

    void setVisible(bool visible);
    void setEnabled(bool enabled);
    void setFocused(bool focused);

    bool hitTest(QPoint point) const { return visible_ && place_.contains(point); }
    virtual void paint(QPainter& painter) = 0;
    virtual void setText(const String& /*text*/) {}

    virtual void onLButtonDown(QPoint) {}
    virtual void onLButtonUp(QPoint) {}
    virtual void onMouseMove(QPoint) {}
    /// Whether a key works like a click on the element that has the focus.
    static bool isPressingKey(int key) {
        return key == Qt::Key_Space || key == Qt::Key_Return || key == Qt::Key_Enter;
    }
    virtual void onKeyDown(int /*key*/) {}
    virtual void onKeyUp(int /*key*/) {}

protected:
    /// Visible, enabled or focused has changed.
    virtual void onStateChange() {}
    SkinHost& host() const { return host_; }

private:
    SkinHost& host_;
    const String name_;
    Anchor anchor_;
    QRect place_;
    bool visible_ = true, enabled_ = true, focused_ = false, tabStop_ = true;
};

}  // namespace vardex
