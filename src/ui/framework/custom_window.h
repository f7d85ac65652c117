#pragma once

#include <QImage>

#include "ui/framework/dialog.h"

namespace vardex {
inline namespace framework {

/// A control that draws itself and hears mouse and keys (see Window). Either a member of a dialog,
/// for a control of kind Custom in its template, or created anywhere.
class CustomWindow : public Window {
public:
    CustomWindow() = default;
    CustomWindow(Dialog& dialog, int id);
    ~CustomWindow() override;

    /// A child of the parent, or a window of its own without one.
    void create(Window* parent, const QRect& place);
    /// Takes over a widget that exists; the dialog calls this for its members.
    virtual void attach(QWidget* widget);

private:
    friend class Dialog;
    int templateId_ = 0;
};

/// Draws into a picture of its own size whenever something changes; the screen shows that picture.
///
///     { QPainter painter(&buffer()); painter.fillRect(...); }
///     blit();
///
/// Open a painter for each step of drawing and never keep one.
class BufferedWindow : public CustomWindow {
public:
    using CustomWindow::CustomWindow;
    void attach(QWidget* widget) override;

    /// Draws everything anew. Called when the window is made and when its size changes.
    virtual void redraw() {}
    /// Shows what was drawn; only that part, when one is given.
    void blit(const QRect& part = {}) { invalidate(part); }
    /// In pixels of the window; empty without one.
    QRect clientRect() const { return QRect(QPoint(), size()); }

protected:
    QImage& buffer() { return buffer_; }
    bool onPaint(QPainter& painter) override;
    bool onSize(QSize size) override;

private:
    void resizeBuffer();

    QImage buffer_;
};

}  // namespace framework
}  // namespace vardex
