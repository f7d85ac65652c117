#include "ui/mainwindow/cell_geometry.h"

#include <gtest/gtest.h>

namespace vardex {
namespace {

TEST(CellGeometry, SlotsFillTheBoardWithLinesBetweenThem) {
    const std::vector<QRect> places = pageSlots({301, 201}, {3, 2});
    ASSERT_EQ(places.size(), 6U);
    EXPECT_EQ(places.front(), QRect(1, 1, 99, 99));
    EXPECT_EQ(places.back(), QRect(201, 101, 99, 99));
    EXPECT_TRUE(pageSlots({3, 3}, {3, 2}).empty());
}

TEST(CellGeometry, CellsStayOnTheBoard) {
    const QSize board(400, 300);
    EXPECT_EQ(clampPosition({-20, 280, 100, 80}, board), QRect(1, 219, 100, 80));
    EXPECT_EQ(clampSize({350, 10, 200, 20}, board), QRect(350, 10, 50, 50));
}

TEST(CellGeometry, ScalingThereAndBackChangesNothing) {
    const QRect cell(101, 51, 200, 150);
    EXPECT_EQ(scaledCell(cell, {402, 302}, {802, 602}), QRect(201, 101, 400, 300));
    EXPECT_EQ(scaledCell(scaledCell(cell, {402, 302}, {802, 602}), {802, 602}, {402, 302}), cell);
}

}  // namespace
}  // namespace vardex
