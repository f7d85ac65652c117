#pragma once

#include <QPointer>
#include <QWidget>

#include "runtime/text.h"

class QPainter;

namespace vardex {
inline namespace framework {

class Window;

/// What can happen in a dialog. "User" marks what only a person can cause; code that sets the same
/// value stays unheard.
enum class Msg {
    Clicked,        ///< user: button, check box, radio button; a row of a list. Escape has the id 2
    DoubleClicked,  ///< user: a row of a list
    TextChanged,    ///< edit control, from code too; the line of an editable combo box: user
    Selected,       ///< user: combo box, list box, tab
    Opened,         ///< user: the list of a combo box
    Scrolled,       ///< user: trackbar, also while it is dragged
    RowChanged,     ///< selection of a list view, from code too, at once
    ColumnClicked,  ///< user: title of a list view's column; arg is the column
    DateChanged,    ///< user: date and time pickers
    Tick,           ///< a TimerWindow; `from` says which
    Notify,         ///< a custom control or a page; `code` says what, and the answer may matter
    PageModified,   ///< a page: code 1 has changed something, code 0 has saved everything itself
};

struct Message {
    Msg msg;
    int id = 0;              ///< of the control
    int code = 0;            ///< of Notify and PageModified
    Window* from = nullptr;  ///< a custom control, a page or a timer
    std::int64_t arg = 0;
};

/// The codes of Notify that the framework itself uses.
namespace NotifyCodes {
inline constexpr int mayLeavePage = 1;  ///< a tab control asks; the answer 1 keeps the page
}

/// Something on the screen that outlives its widget: a dialog, a control that draws itself.
/// Without a widget every operation does nothing and every question has a neutral answer.
class Window {
public:
    Window() = default;
    Window(const Window&) = delete;
    Window& operator=(const Window&) = delete;
    virtual ~Window();

    QWidget* widget() const { return widget_; }
    bool isValid() const { return widget_ != nullptr; }
    bool isVisible() const { return widget_ && widget_->isVisible(); }
    /// Its id in the dialog that it is a control of.
    int id() const;
    QSize size() const { return widget_ ? widget_->size() : QSize(); }

    virtual void show();
    virtual void hide();
    /// Draws again, soon.
    void invalidate(const QRect& part = {});
    void setCursor(Qt::CursorShape shape);

    /// The window around this one; for a top window its owner.
    Window* parentWindow() const;
    /// Tells the parent, and returns its answer: 0 when it has none.
    int notifyParent(int code, std::int64_t arg = 0);
    /// Every event comes in here. Returns 0 when nobody handled it.
    virtual int handleMessage(const Message&) { return 0; }

    /// The object that a widget, or the nearest widget around it, belongs to.
    static Window* of(const QWidget* widget);

protected:
    /// From now on this object hears what happens to the widget.
    void setWidget(QWidget* widget);
    /// The objects of this widget and of those in it have no widget any more.
    static void releaseAll(QWidget* widget);

    // What happens to the widget. True: done, the widget does nothing of its own.
    virtual bool onPaint(QPainter&) { return false; }
    virtual bool onSize(QSize) { return false; }
    virtual bool onMove(QPoint) { return false; }
    virtual bool onLButtonDown(QPoint) { return false; }
    virtual bool onLButtonUp(QPoint) { return false; }
    virtual bool onLButtonDblClk(QPoint) { return false; }
    virtual bool onRButtonDown(QPoint) { return false; }
    virtual bool onRButtonUp(QPoint) { return false; }
    virtual bool onMouseMove(QPoint) { return false; }
    virtual bool onMouseLeave() { return false; }
    /// Qt::Key; Tab comes here too.
    virtual bool onKeyDown(int) { return false; }
    virtual bool onKeyUp(int) { return false; }
    virtual bool onChar(const String&) { return false; }
    virtual bool onHelpKey() { return false; }

private:
    friend class EventForwarder;
    bool forward(QEvent* event);

    QPointer<QWidget> widget_;
    QPointer<QObject> forwarder_;
};

}  // namespace framework
}  // namespace vardex
