#include <gtest/gtest.h>

#include <QDateTimeEdit>
#include <QLineEdit>
#include <QListWidget>
#include <QPlainTextEdit>
#include <QProgressBar>
#include <QTabWidget>
#include <QToolButton>
#include <QTreeWidget>

#include "support/gallery.h"
#include "ui/widgets/fields.h"
#include "ui/widgets/form.h"
#include "ui/widgets/look.h"
#include "ui/widgets/path_field.h"
#include "ui/widgets/translated.h"
#include "ui/widgets/windows.h"

namespace vardex {
namespace {

namespace T {
inline constexpr Text title{u"Clean up", u"Очистка"};
inline constexpr Text heading{u"Old recordings make room for new ones",
                              u"Старые записи уступают место новым"};
inline constexpr Text explanation{
    u"Vardex deletes what is older than the time below, and the oldest recordings first when the "
    u"disk is full. Recordings that you have locked are never deleted.",
    u"Vardex удаляет записи старше указанного срока, а при заполнении диска — сначала самые "
    u"старые. Заблокированные записи никогда не удаляются."};
inline constexpr Text name{u"Name", u"Название"};
inline constexpr Text deleteOld{u"Delete old recordings", u"Удалять старые записи"};
inline constexpr Text olderThan{u"Older than", u"Старше чем"};
inline constexpr TextMap units{{{u"24", u"Days", u"Дни"},
                                {u"1", u"Hours", u"Часы"},
                                {u"168", u"Weeks of seven days", u"Недели по семь дней"}}};
inline constexpr Text quality{u"Quality", u"Качество"};
inline constexpr Text when{u"When", u"Когда"};
inline constexpr Text always{u"Always", u"Всегда"};
inline constexpr Text motion{u"When something moves", u"При движении"};
inline constexpr Text notes{u"Notes", u"Заметки"};
inline constexpr Text test{u"Test now", u"Проверить"};
}  // namespace T

class SampleDialog : public QDialog {
public:
    SampleDialog() {
        setTitle(this, T::title);
        auto* deleteOld = checkBox(T::deleteOld);
        auto* age = spinBox(1, 99);
        auto* unit = comboBox(T::units);
        enableWith(deleteOld, {age, unit});

        auto* form = new Form;
        form->addRow(heading(HeaderPicture::Film, T::heading));
        form->addRow(paragraph(T::explanation));
        form->addRow(T::name, new QLineEdit("Yard"));
        form->addRow(deleteOld);
        form->addRow(T::olderThan, hbox({age, unit, LayoutItem::space()}));
        form->addRow(T::quality, slider(0, 100));
        auto* always = radioButton(T::always);
        always->setChecked(true);
        form->addRow(groupBox(T::when, vbox({always, radioButton(T::motion)})));
        form->addWideRow(T::notes, new QPlainTextEdit("Zone 1\nZone 2"));
        auto* list = new QListWidget;
        list->addItems({"Yard", "Gate", "Shop"});
        list->setCurrentRow(1);
        form->addRow(T::quality, list);
        form->addRow(hbox({button(T::test), LayoutItem::space()}));
        setScrollingLayout(this, form, okCancel(this));
    }
};

class OtherDialog : public QDialog {
public:
    OtherDialog() {
        auto* form = new Form;
        auto* combo = new QComboBox;
        combo->setEditable(true);
        combo->addItems({"640 x 480", "1280 x 720"});
        form->addRow(T::quality, combo);
        auto* date = new QDateEdit(QDate(2026, 1, 2));
        date->setCalendarPopup(true);
        form->addRow(T::when, hbox({date, new QTimeEdit(QTime(2, 3)), LayoutItem::space()}));
        auto* bar = new QProgressBar;
        bar->setValue(40);
        form->addRow(T::quality, bar);
        auto* table = new QTreeWidget;
        table->setHeaderLabels({"Name", "Size", "Time"});
        for (int i = 0; i < 40; ++i)
            new QTreeWidgetItem(table, {QString("Camera %1").arg(i), "12", "12:30"});
        table->topLevelItem(1)->setSelected(true);
        table->topLevelItem(2)->setCheckState(0, Qt::Checked);
        form->addWideRow(T::quality, table);
        auto* off = checkBox(T::deleteOld);
        off->setChecked(true);
        off->setEnabled(false);
        form->addRow(off);
        auto* on = checkBox(T::deleteOld);
        on->setChecked(true);
        form->addRow(on);
        auto* group = groupBox(T::when, hbox({checkBox(T::always)}));
        group->setCheckable(true);
        form->addRow(group);
        auto* tool = new QToolButton;
        tool->setText("Tool");
        auto* test = button(T::test);
        test->setEnabled(false);
        form->addRow(hbox({tool, test, button(T::test), LayoutItem::space()}));
        auto* tabs = new QTabWidget;
        auto* page = new QWidget;
        page->setLayout(form);
        tabs->addTab(page, "Main");
        tabs->addTab(new QWidget, "Archive");
        tabs->addTab(new QWidget, "Web server");
        auto* all = new QVBoxLayout(this);
        all->addWidget(tabs);
        all->addWidget(okCancel(this));
        on->setFocus();
    }
};

TEST(Gallery, Other) {
    applyLook();
    std::unique_ptr<OtherDialog> dialog;
    drawGallery(
        "other",
        [&] {
            dialog = std::make_unique<OtherDialog>();
            dialog->show();
            return dialog.get();
        },
        [&] { dialog.reset(); });
}

TEST(Gallery, Sample) {
    applyLook();
    std::unique_ptr<SampleDialog> dialog;
    drawGallery(
        "sample",
        [&] {
            dialog = std::make_unique<SampleDialog>();
            dialog->show();
            return dialog.get();
        },
        [&] { dialog.reset(); });
}

}  // namespace
}  // namespace vardex
