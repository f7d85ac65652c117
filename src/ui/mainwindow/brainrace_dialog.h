#pragma once

#include "ui/framework/controls.h"
#include "ui/framework/custom_window.h"
#include "ui/mainwindow/brainrace_game.h"

namespace vardex {

/// Shows the board, and takes the human's move.
class CellGridWindow : public CustomWindow {
public:
    using CustomWindow::CustomWindow;

    const CellGrid& grid() const { return grid_; }
    void setGrid(const CellGrid& grid);
    /// 0 to 3: how the pieces look. Others change nothing.
    void setImageSet(int set);

protected:
    bool onPaint(QPainter& painter) override;
    bool onLButtonDown(QPoint point) override;
    bool onKeyDown(int key) override;

private:
    QRect cellRect(int column, int row) const;
    void play(int column);

    CellGrid grid_;
    int imageSet_ = 0;
    int cursor_ = 0;  ///< the column that the keyboard plays
};

/// Four in a row against the computer: for the long evenings of whoever keeps watch.
class BrainraceDialog : public Dialog {
public:
    enum Id {
        Board = 1001,
        ComplexityBar = 1002,
        NewGameButton = 1003,
        SizeBar = 1005,
        SkinBar = 1006,
        TurnButton = 1007,
        RulesButton = 1011,
        ComplexityLabel = 1012,
        SizeLabel = 1013,
        SkinLabel,
        BeginnerLabel,
        MasterLabel,
        SmallestLabel,
        LargestLabel,
    };
    BrainraceDialog();
    void onHelp() override;

protected:
    void initialise() override;
    void afterClose() override { end(EndCodes::cancel); }

private:
    void newGame();
    void answerTurn();
    void makeTurnForMe();
    /// Tells the end of a game and begins the next.
    void finish(BrainraceGame::Result result);

    BrainraceGame game_;
    CellGridWindow board_{*this, Board};
    Trackbar complexity_{*this, ComplexityBar}, size_{*this, SizeBar}, skin_{*this, SkinBar};
};

}  // namespace vardex
