#pragma once

#include "runtime/datetime.h"
#include "ui/framework/dialog.h"

/// The controls of a dialog, by their ids. Members of the dialog's class:
///
///     EditControl name_{*this, NameEdit};
///
/// While there is no window, setters do nothing and getters give an empty text, false or -1.
namespace vardex {
inline namespace framework {

class Control {
public:
    Control(const Dialog& dialog, int id) : dialog_(&dialog), id_(id) {}

    int id() const { return id_; }
    QWidget* widget() const { return dialog_->controlWidget(id_); }
    bool isValid() const { return widget() != nullptr; }

    /// Shown as it stands, never as markup.
    void setText(const String& text);
    String text() const;
    void setEnabled(bool enabled);
    void disable() { setEnabled(false); }
    bool isEnabled() const;
    void show(bool visible = true);
    void hide() { show(false); }
    /// What show() has said, also while the dialog itself is hidden.
    bool isShown() const;
    void setFocus();

    /// Check boxes and radio buttons.
    bool isChecked() const;
    void setChecked(bool checked);

protected:
    template <class Widget>
    Widget* as() const {
        return dynamic_cast<Widget*>(widget());
    }

private:
    const Dialog* dialog_;
    int id_;
};

class EditControl : public Control {
public:
    using Control::Control;
    /// An empty text has one empty line.
    StringList lines() const;
    int lineCount() const;
    int lineLength(int index) const;
    String line(int index) const;
    /// Selects everything and takes the focus: the user types the next try over it.
    void selectAll();
};

class ComboBox : public Control {
public:
    using Control::Control;
    /// Nothing is selected afterwards.
    void setItems(const StringList& items);
    void clear() { setItems({}); }
    StringList items() const;
    int count() const;
    String itemText(int index) const;

    int selectedIndex() const;
    String selectedText() const;
    /// -1 selects nothing.
    void select(int index);
    /// The first item that begins with the text, whatever its case; -1 when none does.
    int findString(const String& text) const;
    /// Selects that item; false, and nothing changes, when there is none.
    bool selectString(const String& text);
    /// Items that are the labels of a map: the key of the selected one.
    String selectedKey(const StringMap& labels, const String& fallback = {}) const;
    void selectKey(const StringMap& labels, const String& key);
};

class ListBox : public Control {
public:
    using Control::Control;
    void fill(const StringList& items);
    int count() const;
    String itemText(int index) const;
    int selectedIndex() const;
    String selectedText() const;
    /// Does nothing when there is no such item.
    void selectIfValid(int index);
};

class Trackbar : public Control {
public:
    using Control::Control;
    void setRange(int minimum, int maximum);
    void setPosition(int position);
    int position() const;
};

class ProgressBar : public Control {
public:
    using Control::Control;
    /// 0 to 100.
    void setPosition(int percent);
    int position() const;
};

class DateTimePicker : public Control {
public:
    using Control::Control;
    void setValue(const DateTime& value);
    /// No time without a window.
    DateTime value() const;
};

}  // namespace framework
}  // namespace vardex
