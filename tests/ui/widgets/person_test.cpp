#include "support/person.h"

#include <gtest/gtest-spi.h>

#include <QCheckBox>
#include <QComboBox>
#include <QDateTimeEdit>
#include <QDialog>
#include <QFormLayout>
#include <QLabel>
#include <QLineEdit>
#include <QListWidget>
#include <QPlainTextEdit>
#include <QPushButton>
#include <QRadioButton>
#include <QScrollArea>
#include <QSpinBox>
#include <QTabWidget>
#include <QTimer>
#include <QTreeWidget>

namespace vardex {
namespace {

/// One of everything that a person uses, the lower half out of sight.
class PersonTest : public testing::Test {
protected:
    void SetUp() override {
        dialog_.setWindowTitle("Vardex - Camera");
        auto* area = new QScrollArea;
        auto* content = new QWidget;
        auto* form = new QFormLayout(content);
        form->addRow("&Name:", name_);
        form->addRow(box_);
        form->addRow(other_);
        form->addRow("Length", length_);
        form->addRow("Notes", notes_);
        table_->setHeaderLabels({"Camera", "State"});
        for (const char* row : {"Door", "Yard"}) new QTreeWidgetItem(table_, {row, "on"});
        form->addRow("Cameras", table_);
        form->addRow("Size", sizes_);
        form->addRow("Place", places_);
        form->addRow("Day", day_);
        tabs_->addTab(new QLabel("x"), "First");
        tabs_->addTab(new QPushButton("Deep"), "Se&cond");
        form->addRow(tabs_);
        form->addRow(close_);
        area->setWidget(content);
        (new QVBoxLayout(&dialog_))->addWidget(area);
        dialog_.resize(400, 200);
        QObject::connect(close_, &QPushButton::clicked, &dialog_, &QDialog::accept);
    }

    QDialog dialog_;
    QLineEdit* name_ = new QLineEdit("old");
    QCheckBox* box_ = new QCheckBox("&Sound && picture");
    QRadioButton* other_ = new QRadioButton("Other");
    QSpinBox* length_ = new QSpinBox;
    QPlainTextEdit* notes_ = new QPlainTextEdit("old");
    QTreeWidget* table_ = new QTreeWidget;
    QComboBox* sizes_ = new QComboBox;
    QListWidget* places_ = new QListWidget;
    QDateEdit* day_ = new QDateEdit(QDate(2020, 1, 1));
    QTabWidget* tabs_ = new QTabWidget;
    QPushButton* close_ = new QPushButton("Close");
};

TEST_F(PersonTest, UsesWhatItReads) {
    sizes_->addItems({"Small", "Middle", "Large"});
    for (int i = 0; i < 50; ++i) places_->addItem(String("Place %1").arg(i));
    day_->setDisplayFormat("dd.MM.yyyy");
    StringList chosen;
    QObject::connect(sizes_, &QComboBox::textActivated, [&](const String& s) { chosen += s; });
    whenModal("Camera", [&](QWidget& window) {
        typeInto(window, "Name", "Двор 2");
        click(window, "Sound & picture");
        click(window, "Other");
        typeInto(window, "Length", "42");
        typeInto(window, "Notes", "one\ntwo");
        click(window, "Yard");
        choose(window, "Size", "Large");
        choose(window, "Place", "Place 44");
        typeInto(window, "Day", "24.12.2026");
        click(window, "Second");
        EXPECT_EQ(fieldOf<QSpinBox>(window, "Length").value(), 42);
        click(window, "Close");
    });
    EXPECT_EQ(dialog_.exec(), QDialog::Accepted);
    EXPECT_EQ(name_->text(), "Двор 2");
    EXPECT_TRUE(box_->isChecked());
    EXPECT_TRUE(other_->isChecked());
    EXPECT_EQ(notes_->toPlainText(), "one\ntwo");
    ASSERT_TRUE(table_->currentItem());
    EXPECT_EQ(table_->currentItem()->text(0), "Yard");
    EXPECT_EQ(chosen, StringList("Large"));
    EXPECT_EQ(places_->currentRow(), 44);
    EXPECT_EQ(day_->date(), QDate(2026, 12, 24));
    EXPECT_EQ(tabs_->currentIndex(), 1);
}

TEST_F(PersonTest, SaysWhatIsInTheWay) {
    static QDialog* window;  // the checks below see nothing of the test
    window = &dialog_;
    close_->setEnabled(false);
    EXPECT_NONFATAL_FAILURE(click(*window, "Other"), "not open");
    dialog_.show();
    EXPECT_NONFATAL_FAILURE(click(*window, "Close"), "greyed out");
    EXPECT_NONFATAL_FAILURE(click(*window, "Deep"), "There is no \"Deep\"");
    EXPECT_NONFATAL_FAILURE(typeInto(*window, "Nothing", "x"), "Length: 0");
    QWidget cover(&dialog_);
    cover.resize(dialog_.size());
    cover.show();
    EXPECT_NONFATAL_FAILURE(click(*window, "Other"), "is covered by a QWidget");
    EXPECT_FALSE(other_->isChecked());
}

}  // namespace
}  // namespace vardex
