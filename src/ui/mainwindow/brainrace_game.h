#pragma once

#include <array>
#include <cstdint>
#include <random>
#include <vector>

namespace vardex {

/// The board of the puzzle game: a square of cells, row 0 at the bottom.
class CellGrid {
public:
    enum Cell : std::uint8_t { Empty, Human, Computer };
    static constexpr int kSmallest = 5, kLargest = 8;

    explicit CellGrid(int side = kSmallest) : side_(side) {}

    int side() const { return side_; }
    Cell at(int column, int row) const { return cells_[index(column, row)]; }
    void set(int column, int row, Cell cell) { cells_[index(column, row)] = cell; }

    /// The row that a piece falls to; the side when the column is full.
    int lowestFree(int column) const;
    bool isFull() const;
    /// Across, up, or slanting.
    bool hasFourInRow(Cell player) const;

private:
    static std::size_t index(int column, int row) { return std::size_t(row * kLargest + column); }

    int side_;
    std::array<Cell, kLargest * kLargest> cells_{};
};

/// The computer's side of the game.
class BrainraceGame {
public:
    explicit BrainraceGame(unsigned seed) : random_(seed) {}

    /// How many moves it looks ahead: 2, 4 or 6.
    int depth = 2;

    enum class Result { HumanWon, ComputerWon, GoesOn, Draw };
    /// Answers the move of the opponent of `player` with one of its own, if the game still goes on.
    Result step(CellGrid& board, CellGrid::Cell player);

private:
    CellGrid computeMove(const CellGrid& board, CellGrid::Cell player);

    std::mt19937 random_;
};

}  // namespace vardex
