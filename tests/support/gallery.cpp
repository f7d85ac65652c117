#include "support/gallery.h"

#include <gtest/gtest.h>

#include <QApplication>
#include <QCheckBox>
#include <QComboBox>
#include <QDir>
#include <QGroupBox>
#include <QHeaderView>
#include <QLabel>
#include <QPushButton>
#include <QRadioButton>
#include <QStyleOptionButton>
#include <QStyleOptionComboBox>
#include <QTabBar>
#include <QTreeWidget>

#include "texts/language.h"

namespace vardex {

namespace {

constexpr int kTolerance = 1;  // pixels that nobody sees
constexpr int kMostOverlap = 2;

QRect textRect(const QWidget& control, const QString& text, const QRect& room) {
    return control.fontMetrics().boundingRect(QRect(0, 0, room.width(), 10000), Qt::TextWordWrap,
                                              text);
}

/// Where a text may go in a control with these parts.
bool fits(const QWidget& control, const QString& text, const QRect& room) {
    const QSize needed = control.fontMetrics().size(Qt::TextShowMnemonic, text);
    return needed.width() <= room.width() + kTolerance;
}

bool buttonFits(const QAbstractButton& button) {
    QStyleOptionButton option;
    option.initFrom(&button);
    const bool marked =
        dynamic_cast<const QCheckBox*>(&button) || dynamic_cast<const QRadioButton*>(&button);
    const QRect room = button.style()->subElementRect(
        marked ? QStyle::SE_CheckBoxContents : QStyle::SE_PushButtonContents, &option, &button);
    return fits(button, button.text(), room);
}

QStringList comboFaults(const QComboBox& combo) {
    QStyleOptionComboBox option;
    option.initFrom(&combo);
    option.editable = combo.isEditable();
    const QRect room = combo.style()->subControlRect(QStyle::CC_ComboBox, &option,
                                                     QStyle::SC_ComboBoxEditField, &combo);
    QStringList faults;
    for (int i = 0; i < combo.count(); ++i) {
        if (!fits(combo, combo.itemText(i), room)) faults.append(combo.itemText(i));
    }
    return faults;
}

/// The texts of the control that are cut off.
QStringList cutTexts(const QWidget& control) {
    if (auto* label = dynamic_cast<const QLabel*>(&control)) {
        const QRect needed = textRect(*label, label->text(), label->rect());
        const bool enough = needed.width() <= label->width() + kTolerance &&
                            needed.height() <= label->height() + kTolerance;
        return enough ? QStringList() : QStringList(label->text());
    }
    if (auto* button = dynamic_cast<const QAbstractButton*>(&control)) {
        return buttonFits(*button) ? QStringList() : QStringList(button->text());
    }
    if (auto* combo = dynamic_cast<const QComboBox*>(&control)) return comboFaults(*combo);
    if (auto* box = dynamic_cast<const QGroupBox*>(&control)) {
        return fits(*box, box->title(), box->rect().adjusted(8, 0, -8, 0))
                   ? QStringList()
                   : QStringList(box->title());
    }
    if (auto* tabs = dynamic_cast<const QTabBar*>(&control)) {
        return tabs->sizeHint().width() <= tabs->width() + kTolerance ? QStringList()
                                                                      : QStringList("tabs");
    }
    if (auto* list = dynamic_cast<const QTreeWidget*>(&control)) {
        QStringList faults;
        for (int i = 0; i < list->columnCount(); ++i) {
            const QString title = list->headerItem()->text(i);
            if (list->header()->sectionSizeHint(i) > list->columnWidth(i)) faults.append(title);
        }
        return faults;
    }
    return {};
}

/// What a control really covers: a label only as much as its text needs.
QRect covered(const QWidget& control) {
    auto* label = dynamic_cast<const QLabel*>(&control);
    if (!label || label->text().isEmpty()) return label ? QRect() : control.geometry();
    QRect text = textRect(*label, label->text(), label->rect());
    if (label->alignment() & Qt::AlignRight) text.moveRight(label->width());
    if (label->alignment() & Qt::AlignHCenter) text.moveLeft((label->width() - text.width()) / 2);
    return text.translated(label->pos());
}

QString nameOf(const QWidget& control) {
    return control.objectName() + " " + control.metaObject()->className();
}

}  // namespace

QString faultsOf(const QWidget& window) {
    QStringList faults;
    for (const QWidget* control : window.findChildren<QWidget*>()) {
        if (!control->isVisibleTo(&window)) continue;
        for (const QString& text : cutTexts(*control)) {
            faults.append(QString("%1: \"%2\" does not fit").arg(nameOf(*control), text));
        }
    }
    const auto children = window.findChildren<QWidget*>(Qt::FindDirectChildrenOnly);
    for (const QWidget* a : children) {
        if (a->isHidden() || a->objectName().isEmpty() || dynamic_cast<const QGroupBox*>(a))
            continue;
        if (!window.rect().adjusted(-1, -1, 1, 1).contains(covered(*a))) {
            faults.append(nameOf(*a) + " reaches out of the window");
        }
        for (const QWidget* b : children) {
            if (b == a) break;
            if (b->isHidden() || b->objectName().isEmpty() || dynamic_cast<const QGroupBox*>(b))
                continue;
            const QRect common = covered(*a) & covered(*b);
            if (common.width() > kMostOverlap && common.height() > kMostOverlap) {
                faults.append(nameOf(*a) + " covers " + nameOf(*b));
            }
        }
    }
    return faults.join('\n');
}

void drawGallery(const QString& name, const std::function<QWidget*()>& show,
                 const std::function<void()>& close) {
    const QDir folder(QCoreApplication::applicationDirPath() + "/../gallery");
    folder.mkpath(".");
    const QFont before = QApplication::font();
    const Language language = UiText::language();
    for (const int percent : {100, 150}) {
        QFont font("DejaVu Sans");
        font.setPointSizeF(9 * percent / 100.0);
        QApplication::setFont(font);
        for (const QString& spoken : LanguageInfo::supportedLanguages()) {
            UiText::loadLanguage(spoken);
            QWidget* window = show();
            ASSERT_TRUE(window);
            QCoreApplication::sendPostedEvents();
            const QString file =
                QString("%1-%2-%3.png").arg(name, spoken.left(2).toLower()).arg(percent);
            EXPECT_TRUE(window->grab().save(folder.filePath(file)));
            EXPECT_EQ(faultsOf(*window).toStdString(), "") << file.toStdString();
            close();
        }
    }
    QApplication::setFont(before);
    UiText::loadLanguage(language == Language::Russian ? "Russian" : "English");
}

}  // namespace vardex
