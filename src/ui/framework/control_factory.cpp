#include "ui/framework/control_factory.h"

#include <QAbstractSpinBox>
#include <QButtonGroup>
#include <QCheckBox>
#include <QDateEdit>
#include <QGroupBox>
#include <QHeaderView>
#include <QLineEdit>
#include <QListWidget>
#include <QPlainTextEdit>
#include <QProgressBar>
#include <QPushButton>
#include <QRadioButton>
#include <QRegularExpressionValidator>
#include <QSlider>
#include <QTimeEdit>
#include <QTreeWidget>

#include "ui/framework/dialog_units.h"
#include "ui/framework/widgets.h"

namespace vardex {
inline namespace framework {

namespace {

/// What a control is made from, and whom it tells.
struct Site {
    Dialog& dialog;
    QWidget* window;
    const ControlTemplate& control;

    /// A slot that passes a message on.
    auto tell(Msg msg) const {
        return [&dialog = dialog, id = control.id, msg] { dialog.handleMessage({msg, id}); };
    }
    bool is(Style style) const { return has(control.style, style); }
    Qt::Alignment alignment() const {
        return is(Style::Centre)  ? Qt::AlignHCenter
               : is(Style::Right) ? Qt::AlignRight
                                  : Qt::AlignLeft;
    }
};

QWidget* makeLabel(const Site& site) {
    if (site.is(Style::Heading)) return new HeadingLabel(site.window);
    auto* label = new QLabel(site.window);
    label->setTextFormat(Qt::PlainText);
    label->setWordWrap(true);
    label->setAlignment(site.alignment() | Qt::AlignTop);
    return label;
}

QWidget* makeButton(const Site& site) {
    auto* button = new QPushButton(site.window);
    // A page's default button would take the Enter key from the dialog around it.
    if (site.is(Style::Default) && site.window->isWindow()) button->setDefault(true);
    return button;
}

QWidget* makeEdit(const Site& site) {
    if (site.is(Style::MultiLine)) {
        auto* edit = new QPlainTextEdit(site.window);
        edit->setTabChangesFocus(true);
        edit->setReadOnly(site.is(Style::ReadOnly));
        QObject::connect(edit, &QPlainTextEdit::textChanged, edit, site.tell(Msg::TextChanged));
        return edit;
    }
    auto* edit = new QLineEdit(site.window);
    edit->setTextMargins(2, 0, 2, 0);
    edit->setReadOnly(site.is(Style::ReadOnly));
    edit->setAlignment(site.alignment());
    if (site.is(Style::Password)) edit->setEchoMode(QLineEdit::Password);
    if (site.is(Style::Number)) {
        static const QRegularExpression digits("[0-9]*");
        edit->setValidator(new QRegularExpressionValidator(digits, edit));
    }
    QObject::connect(edit, &QLineEdit::textChanged, edit, site.tell(Msg::TextChanged));
    return edit;
}

QWidget* makeComboBox(const Site& site) {
    auto* combo = new DropDownBox(site.window, site.tell(Msg::Opened));
    combo->setProperty(kSorted, site.is(Style::Sorted));
    if (site.is(Style::Editable)) {
        combo->setEditable(true);
        combo->setInsertPolicy(QComboBox::NoInsert);
        combo->setCompleter(nullptr);
        QObject::connect(combo->lineEdit(), &QLineEdit::textEdited, combo,
                         site.tell(Msg::TextChanged));
    }
    QObject::connect(combo, &QComboBox::activated, combo, site.tell(Msg::Selected));
    return combo;
}

QWidget* makeListBox(const Site& site) {
    auto* list = new QListWidget(site.window);
    list->setItemDelegate(new RoomyRows(list));
    list->setProperty(kSorted, site.is(Style::Sorted));
    QObject::connect(list, &QListWidget::itemSelectionChanged, list, site.tell(Msg::Selected));
    QObject::connect(list, &QListWidget::itemDoubleClicked, list, site.tell(Msg::DoubleClicked));
    return list;
}

QWidget* makeListView(const Site& site) {
    auto* list = new QTreeWidget(site.window);
    list->setItemDelegate(new RoomyRows(list));
    list->setColumnCount(0);
    list->setRootIsDecorated(false);
    list->setUniformRowHeights(true);
    list->setAllColumnsShowFocus(true);
    list->setSelectionMode(site.is(Style::SingleRow) ? QAbstractItemView::SingleSelection
                                                     : QAbstractItemView::ExtendedSelection);
    list->header()->setSectionsClickable(true);
    list->header()->setSectionsMovable(false);
    QObject::connect(list, &QTreeWidget::itemSelectionChanged, list, site.tell(Msg::RowChanged));
    QObject::connect(list, &QTreeWidget::itemClicked, list, site.tell(Msg::Clicked));
    QObject::connect(list, &QTreeWidget::itemDoubleClicked, list, site.tell(Msg::DoubleClicked));
    QObject::connect(list->header(), &QHeaderView::sectionClicked, list,
                     [&dialog = site.dialog, id = site.control.id](int column) {
                         dialog.handleMessage({Msg::ColumnClicked, id, 0, nullptr, column});
                     });
    return list;
}

QWidget* makeTrackbar(const Site& site) {
    const bool upright = site.control.place.height > site.control.place.width;
    auto* slider = new QSlider(upright ? Qt::Vertical : Qt::Horizontal, site.window);
    slider->setRange(0, 100);
    QObject::connect(slider, &QSlider::valueChanged, slider, site.tell(Msg::Scrolled));
    return slider;
}

QWidget* makeDatePicker(const Site& site) {
    auto* edit = new QDateEdit(QDate::currentDate(), site.window);
    edit->setCalendarPopup(true);
    edit->setDisplayFormat("yyyy-MM-dd");
    return edit;
}

QWidget* makeTimePicker(const Site& site) {
    auto* edit = new QTimeEdit(QTime::currentTime(), site.window);
    edit->setDisplayFormat("HH:mm:ss");
    return edit;
}

QWidget* makeControl(const Site& site) {
    switch (site.control.kind) {
        case ControlKind::Label:
            return makeLabel(site);
        case ControlKind::Button:
            return makeButton(site);
        case ControlKind::CheckBox:
            return new QCheckBox(site.window);
        case ControlKind::RadioButton:
            return new QRadioButton(site.window);
        case ControlKind::GroupBox:
            return new QGroupBox(site.window);
        case ControlKind::Edit:
            return makeEdit(site);
        case ControlKind::ComboBox:
            return makeComboBox(site);
        case ControlKind::ListBox:
            return makeListBox(site);
        case ControlKind::ListView:
            return makeListView(site);
        case ControlKind::Trackbar:
            return makeTrackbar(site);
        case ControlKind::ProgressBar:
            return new QProgressBar(site.window);
        case ControlKind::DatePicker:
            return makeDatePicker(site);
        case ControlKind::TimePicker:
            return makeTimePicker(site);
        case ControlKind::Tabs:
            return new PageTabs(site.dialog, site.control.id, site.window);
        case ControlKind::Custom:
            break;
    }
    return new QWidget(site.window);
}

}  // namespace

std::unordered_map<int, QPointer<QWidget>> makeControls(Dialog& dialog, QWidget& window) {
    std::unordered_map<int, QPointer<QWidget>> controls;
    const DialogUnits units(window.font());
    QButtonGroup* group = nullptr;
    QWidget* previous = nullptr;

    for (const ControlTemplate& control : dialog.dialogTemplate().controls) {
        const Site site{dialog, &window, control};
        QWidget* widget = makeControl(site);
        widget->setObjectName(String::number(control.id));
        Place place = control.place;
        if (control.kind == ControlKind::ComboBox) place.height = 13;
        widget->setGeometry(units.rect(place));
        widget->setEnabled(!site.is(Style::Disabled));
        if (site.is(Style::Hidden)) widget->hide();

        if (auto* button = dynamic_cast<QAbstractButton*>(widget)) {
            QObject::connect(button, &QAbstractButton::clicked, button, site.tell(Msg::Clicked));
        }
        if (auto* edit = dynamic_cast<QDateTimeEdit*>(widget)) {
            QObject::connect(edit, &QDateTimeEdit::dateTimeChanged, edit,
                             site.tell(Msg::DateChanged));
        }
        if (control.kind == ControlKind::RadioButton) {
            if (!group || site.is(Style::Group)) group = new QButtonGroup(&window);
            group->addButton(static_cast<QAbstractButton*>(widget));
        }
        // Templates name a frame before or after what it surrounds; it must not cover that.
        if (control.kind == ControlKind::GroupBox) widget->lower();
        ignoreStrayWheel(widget);
        if (previous) QWidget::setTabOrder(previous, widget);
        previous = widget;
        Q_ASSERT_X(!controls.count(control.id), "makeControls", "two controls with one id");
        controls[control.id] = widget;
    }
    return controls;
}

void setControlText(QWidget* control, const String& text) {
    // An "&" would underline the letter behind it.
    if (auto* button = dynamic_cast<QAbstractButton*>(control)) {
        button->setText(String(text).replace('&', "&&"));
    } else if (auto* box = dynamic_cast<QGroupBox*>(control)) {
        box->setTitle(String(text).replace('&', "&&"));
    } else if (auto* label = dynamic_cast<QLabel*>(control)) {
        label->setText(text);
    } else if (auto* edit = dynamic_cast<QLineEdit*>(control)) {
        edit->setText(text);
    } else if (auto* lines = dynamic_cast<QPlainTextEdit*>(control)) {
        lines->setPlainText(text);
    } else if (auto* combo = dynamic_cast<QComboBox*>(control)) {
        if (combo->isEditable()) combo->setEditText(text);
    }
}

String controlText(const QWidget* control) {
    if (auto* button = dynamic_cast<const QAbstractButton*>(control)) {
        return button->text().replace("&&", "&");
    }
    if (auto* box = dynamic_cast<const QGroupBox*>(control)) {
        return box->title().replace("&&", "&");
    }
    if (auto* label = dynamic_cast<const QLabel*>(control)) return label->text();
    if (auto* edit = dynamic_cast<const QLineEdit*>(control)) return edit->text();
    if (auto* lines = dynamic_cast<const QPlainTextEdit*>(control)) return lines->toPlainText();
    if (auto* combo = dynamic_cast<const QComboBox*>(control)) return combo->currentText();
    return {};
}

}  // namespace framework
}  // namespace vardex
