#include "ui/mainwindow/brainrace_game.h"

#include <gtest/gtest.h>

namespace vardex {
namespace {

/// Rows from the top to the bottom; "o" is the human, "x" the computer.
CellGrid boardOf(const std::vector<std::string>& rows) {
    CellGrid board(static_cast<int>(rows.size()));
    for (int row = 0; row < board.side(); ++row)
        for (int column = 0; column < board.side(); ++column) {
            const char cell = rows[std::size_t(board.side() - 1 - row)][std::size_t(column)];
            if (cell != '.')
                board.set(column, row, cell == 'o' ? CellGrid::Human : CellGrid::Computer);
        }
    return board;
}

TEST(CellGrid, SeesFourInARowInEveryDirection) {
    EXPECT_TRUE(
        boardOf({".....", ".....", ".....", ".....", ".oooo"}).hasFourInRow(CellGrid::Human));
    EXPECT_TRUE(
        boardOf({"o....", "o....", "o....", "o....", "x...."}).hasFourInRow(CellGrid::Human));
    EXPECT_TRUE(
        boardOf({".....", "...o.", "..ox.", ".oxx.", "oxxo."}).hasFourInRow(CellGrid::Human));
    EXPECT_TRUE(
        boardOf({".o...", "xxo..", "xxxo.", "oxxxo", "xooxx"}).hasFourInRow(CellGrid::Human));
    EXPECT_FALSE(
        boardOf({".....", ".....", ".....", ".....", "ooxoo"}).hasFourInRow(CellGrid::Human));
}

TEST(BrainraceGame, WinsWhenItCanAndPreventsALoss) {
    for (const int depth : {2, 4}) {
        BrainraceGame game(1);
        game.depth = depth;
        CellGrid winning = boardOf({".....", ".....", "o....", "o....", "oxxx."});
        EXPECT_EQ(game.step(winning, CellGrid::Computer), BrainraceGame::Result::ComputerWon);
        CellGrid threatened = boardOf({".....", ".....", "o....", "o.x..", "oxx.."});
        EXPECT_EQ(game.step(threatened, CellGrid::Computer), BrainraceGame::Result::GoesOn);
        EXPECT_EQ(threatened.at(0, 3), CellGrid::Computer);
    }
}

TEST(BrainraceGame, AFullBoardIsADraw) {
    BrainraceGame game(1);
    CellGrid full = boardOf({"oxoxo", "oxoxo", "xoxox", "xoxox", "oxoxo"});
    EXPECT_EQ(game.step(full, CellGrid::Computer), BrainraceGame::Result::Draw);
}

}  // namespace
}  // namespace vardex
