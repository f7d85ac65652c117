#include "ui/framework/controls.h"

#include <QAbstractButton>
#include <QComboBox>
#include <QDateTimeEdit>
#include <QLineEdit>
#include <QListWidget>
#include <QPlainTextEdit>
#include <QProgressBar>
#include <QSignalBlocker>
#include <QSlider>
#include <QTextBlock>

#include "ui/framework/control_factory.h"
#include "ui/framework/widgets.h"

namespace vardex {
inline namespace framework {

namespace {
StringList sortedIfWanted(const QWidget* list, StringList items) {
    if (list->property(kSorted).toBool()) items.sort(Qt::CaseInsensitive);
    return items;
}
}  // namespace

// --- Control -------------------------------------------------------------------------------------

void Control::setText(const String& text) { setControlText(widget(), text); }

String Control::text() const { return controlText(widget()); }

void Control::setEnabled(bool enabled) {
    if (QWidget* control = widget()) control->setEnabled(enabled);
}

bool Control::isEnabled() const { return isValid() && widget()->isEnabled(); }

void Control::show(bool visible) {
    if (QWidget* control = widget()) control->setVisible(visible);
}

bool Control::isShown() const { return isValid() && !widget()->isHidden(); }

void Control::setFocus() {
    if (QWidget* control = widget()) control->setFocus();
}

bool Control::isChecked() const {
    const auto* button = as<QAbstractButton>();
    return button && button->isChecked();
}

void Control::setChecked(bool checked) {
    if (auto* button = as<QAbstractButton>()) button->setChecked(checked);
}

// --- EditControl ---------------------------------------------------------------------------------

StringList EditControl::lines() const { return isValid() ? text().split('\n') : StringList(); }

int EditControl::lineCount() const { return static_cast<int>(lines().size()); }

int EditControl::lineLength(int index) const { return static_cast<int>(line(index).size()); }

String EditControl::line(int index) const { return lines().value(index); }

void EditControl::selectAll() {
    if (auto* edit = as<QLineEdit>()) edit->selectAll();
    if (auto* edit = as<QPlainTextEdit>()) edit->selectAll();
    setFocus();
}

// --- ComboBox ------------------------------------------------------------------------------------

void ComboBox::setItems(const StringList& items) {
    auto* combo = as<QComboBox>();
    if (!combo) return;
    const QSignalBlocker silent(combo);
    combo->clear();
    combo->addItems(sortedIfWanted(combo, items));
    combo->setCurrentIndex(-1);
}

StringList ComboBox::items() const {
    StringList items;
    for (int i = 0; i < count(); ++i) items.append(itemText(i));
    return items;
}

int ComboBox::count() const {
    const auto* combo = as<QComboBox>();
    return combo ? combo->count() : 0;
}

String ComboBox::itemText(int index) const {
    const auto* combo = as<QComboBox>();
    return combo ? combo->itemText(index) : String();
}

int ComboBox::selectedIndex() const {
    const auto* combo = as<QComboBox>();
    return combo ? combo->currentIndex() : -1;
}

String ComboBox::selectedText() const { return itemText(selectedIndex()); }

void ComboBox::select(int index) {
    if (auto* combo = as<QComboBox>()) {
        const QSignalBlocker silent(combo);
        combo->setCurrentIndex(index < combo->count() ? index : -1);
    }
}

int ComboBox::findString(const String& text) const {
    for (int i = 0; i < count(); ++i) {
        if (itemText(i).startsWith(text, Qt::CaseInsensitive)) return i;
    }
    return -1;
}

bool ComboBox::selectString(const String& text) {
    const int found = findString(text);
    if (found >= 0) select(found);
    return found >= 0;
}

String ComboBox::selectedKey(const StringMap& labels, const String& fallback) const {
    return selectedIndex() < 0 ? fallback : labels.key(selectedText(), fallback);
}

void ComboBox::selectKey(const StringMap& labels, const String& key) {
    select(static_cast<int>(items().indexOf(labels.value(key))));
}

// --- ListBox -------------------------------------------------------------------------------------

void ListBox::fill(const StringList& items) {
    auto* list = as<QListWidget>();
    if (!list) return;
    const QSignalBlocker silent(list);
    list->clear();
    list->addItems(sortedIfWanted(list, items));
}

int ListBox::count() const {
    const auto* list = as<QListWidget>();
    return list ? list->count() : 0;
}

String ListBox::itemText(int index) const {
    const auto* list = as<QListWidget>();
    const auto* item = list ? list->item(index) : nullptr;
    return item ? item->text() : String();
}

int ListBox::selectedIndex() const {
    const auto* list = as<QListWidget>();
    return list && !list->selectedItems().isEmpty() ? list->currentRow() : -1;
}

String ListBox::selectedText() const { return itemText(selectedIndex()); }

void ListBox::selectIfValid(int index) {
    auto* list = as<QListWidget>();
    if (!list || index < 0 || index >= list->count()) return;
    const QSignalBlocker silent(list);
    list->setCurrentRow(index);
}

// --- Trackbar, ProgressBar -----------------------------------------------------------------------

void Trackbar::setRange(int minimum, int maximum) {
    if (auto* slider = as<QSlider>()) {
        const QSignalBlocker silent(slider);
        slider->setRange(minimum, maximum);
    }
}

void Trackbar::setPosition(int position) {
    if (auto* slider = as<QSlider>()) {
        const QSignalBlocker silent(slider);
        slider->setValue(position);
    }
}

int Trackbar::position() const {
    const auto* slider = as<QSlider>();
    return slider ? slider->value() : -1;
}

void ProgressBar::setPosition(int percent) {
    if (auto* bar = as<QProgressBar>()) bar->setValue(qBound(0, percent, 100));
}

int ProgressBar::position() const {
    const auto* bar = as<QProgressBar>();
    return bar ? bar->value() : -1;
}

// --- DateTimePicker ------------------------------------------------------------------------------

void DateTimePicker::setValue(const DateTime& value) {
    auto* edit = as<QDateTimeEdit>();
    if (!edit || !value.isSet()) return;
    const Calendar c = value.calendar();
    const QSignalBlocker silent(edit);
    edit->setDateTime(QDateTime(QDate(c.year, c.month, c.day), QTime(c.hour, c.minute, c.second)));
}

DateTime DateTimePicker::value() const {
    const auto* edit = as<QDateTimeEdit>();
    if (!edit) return {};
    const QDate date = edit->date();
    const QTime time = edit->time();
    return DateTime::fromCalendar(
        {date.year(), date.month(), date.day(), time.hour(), time.minute(), time.second(), 0});
}

}  // namespace framework
}  // namespace vardex
