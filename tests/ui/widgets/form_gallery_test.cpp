#include <gtest/gtest.h>

#include <QDateTimeEdit>
#include <QLineEdit>
#include <QProgressBar>
#include <QTreeWidget>

#include "support/gallery.h"
#include "ui/widgets/form.h"
#include "ui/widgets/path_field.h"
#include "ui/widgets/tabs.h"
#include "ui/widgets/translated.h"
#include "ui/widgets/windows.h"

namespace vardex {
namespace {

namespace T {
inline constexpr Text title{u"Clean up", u"Очистка"};
inline constexpr Text heading{u"Room for new recordings", u"Место для новых записей"};
inline constexpr Text explanation{
    u"What is older than the time below is deleted, and the oldest recordings first when the disk "
    u"is full. Recordings that you have locked are never deleted.",
    u"Записи старше указанного срока удаляются, а при заполнении диска — сначала самые старые. "
    u"Заблокированные записи никогда не удаляются."};
inline constexpr Text folder{u"Folder", u"Папка"};
inline constexpr Text deleteOld{u"Delete old recordings", u"Удалять старые записи"};
inline constexpr Text olderThan{u"Older than", u"Старше чем"};
inline constexpr TextList units{{u"Days", u"Hours"}, {u"Дней", u"Часов"}};
inline constexpr Text quality{u"Quality", u"Качество"};
inline constexpr Text when{u"When", u"Когда"};
inline constexpr Text always{u"Always", u"Всегда"};
inline constexpr Text motion{u"When something moves", u"При движении"};
inline constexpr Text notes{u"Notes", u"Заметки"};
inline constexpr Text cameras{u"Cameras", u"Камеры"};
inline constexpr Text progress{u"Done", u"Готово"};
inline constexpr Text test{u"Test now", u"Проверить"};
}  // namespace T

/// Every kind of field, on, off and greyed out.
class SampleDialog : public QDialog {
public:
    SampleDialog() {
        setTitle(this, T::title);
        auto* tabs = new Tabs;
        tabs->addPage(fields(), T::quality);
        tabs->addPage(lists(), T::cameras);
        setScrollingLayout(this, vbox({tabs}), okCancel(this));
    }

private:
    static QWidget* fields() {
        auto* page = new QWidget;
        auto* form = new Form;
        auto *on = checkBox(T::deleteOld), *off = checkBox(T::deleteOld);
        auto *age = spinBox(1, 99), *greyAge = spinBox(1, 99);
        auto* greyUnit = comboBox(T::units);
        on->setChecked(true);
        enableWith(on, {age});
        enableWith(off, {greyAge, greyUnit});
        auto* level = slider(0, 100);
        level->setValue(70);
        auto* always = radioButton(T::always);
        always->setChecked(true);

        form->addRow(heading(HeaderPicture::Video, T::heading));
        form->addRow(paragraph(T::explanation));
        form->addRow(T::folder, new PathField(T::folder));
        form->addRow(on);
        form->addRow(T::olderThan, hbox({age, comboBox(T::units), LayoutItem::space()}));
        form->addRow(off);
        form->addRow(T::olderThan, hbox({greyAge, greyUnit, LayoutItem::space()}));
        form->addRow(T::quality, level);
        form->addRow(groupBox(T::when, vbox({always, radioButton(T::motion)})));
        form->addWideRow(T::notes, textBox(3));
        form->addRow(hbox({button(T::test), LayoutItem::space()}));
        setScrollingLayout(page, form);
        return page;
    }

    static QWidget* lists() {
        auto* page = new QWidget;
        auto* form = new Form(page);
        auto* typed = comboBox(T::units);
        typed->setEditable(true);
        auto* day = new QDateEdit(QDate(2026, 1, 2));
        day->setCalendarPopup(true);
        auto* table = new QTreeWidget;
        table->setHeaderLabels({u"1"_s, u"2"_s, u"3"_s});
        for (int i = 0; i < 40; ++i)
            new QTreeWidgetItem(table, {String::number(i), u"12"_s, u"12:30"_s});
        table->topLevelItem(1)->setSelected(true);
        table->topLevelItem(2)->setCheckState(0, Qt::Checked);
        auto* bar = new QProgressBar;
        bar->setValue(40);

        form->addRow(T::quality, typed);
        form->addRow(T::when, hbox({day, new QTimeEdit(QTime(2, 3)), LayoutItem::space()}));
        form->addWideRow(T::cameras, table);
        form->addRow(T::progress, bar);
        return page;
    }
};

TEST(Gallery, EveryKindOfField) {
    drawGallery(u"fields"_s, [] { return std::make_unique<SampleDialog>(); });
}

}  // namespace
}  // namespace vardex
