#include "ui/sourcedialogs/found_list.h"

#include <gtest/gtest.h>

#include <QAbstractItemView>
#include <QTest>

#include "support/wait_until.h"

namespace vardex {
namespace {

TEST(FoundList, DoesNotChangeWhileItIsOpen) {
    FoundList list;
    list.setItems({{u"Door"_s, u"1"_s}, {u"Yard"_s, u"2"_s}});
    list.setCurrentIndex(0);
    list.show();
    list.showPopup();
    list.setItems({{u"Attic"_s, u"0"_s}, {u"Door"_s, u"1"_s}, {u"Yard"_s, u"2"_s}});
    EXPECT_EQ(list.count(), 2);
    QTest::keyClick(list.view(), Qt::Key_Down);
    QTest::keyClick(list.view(), Qt::Key_Return);
    EXPECT_EQ(list.chosen(), u"2"_s);
    EXPECT_TRUE(waitUntil([&] { return list.count() == 3; }));
    EXPECT_EQ(list.currentText(), u"Yard"_s);
}

}  // namespace
}  // namespace vardex
