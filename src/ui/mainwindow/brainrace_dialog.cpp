#include "ui/mainwindow/brainrace_dialog.h"

#include <QPainter>
#include <algorithm>

#include "texts/brainrace.h"
#include "ui/framework/message_box.h"

namespace vardex {

namespace {
using Id = BrainraceDialog::Id;

constexpr ControlTemplate kControls[] = {
    {Id::Board, ControlKind::Custom, {8, 8, 158, 150}, {}, Style::None, Anchors::both},
    {Id::NewGameButton,
     ControlKind::Button,
     {176, 8, 96, 14},
     BrainraceTexts::newGame,
     Style::None,
     Anchors::atRight},
    {Id::TurnButton,
     ControlKind::Button,
     {176, 26, 78, 14},
     BrainraceTexts::makeTurn,
     Style::None,
     Anchors::atRight},
    {Id::RulesButton,
     ControlKind::Button,
     {258, 26, 14, 14},
     BrainraceTexts::rulesButton,
     Style::None,
     Anchors::atRight},
    {Id::ComplexityLabel,
     ControlKind::Label,
     {176, 50, 96, 9},
     BrainraceTexts::complexity,
     Style::None,
     Anchors::atRight},
    {Id::ComplexityBar,
     ControlKind::Trackbar,
     {176, 60, 96, 14},
     {},
     Style::None,
     Anchors::atRight},
    {Id::BeginnerLabel,
     ControlKind::Label,
     {176, 74, 46, 9},
     BrainraceTexts::beginner,
     Style::None,
     Anchors::atRight},
    {Id::MasterLabel,
     ControlKind::Label,
     {226, 74, 46, 9},
     BrainraceTexts::master,
     Style::Right,
     Anchors::atRight},
    {Id::SizeLabel,
     ControlKind::Label,
     {176, 90, 96, 9},
     BrainraceTexts::boardSize,
     Style::None,
     Anchors::atRight},
    {Id::SizeBar, ControlKind::Trackbar, {176, 100, 96, 14}, {}, Style::None, Anchors::atRight},
    {Id::SmallestLabel,
     ControlKind::Label,
     {176, 114, 46, 9},
     BrainraceTexts::smallest,
     Style::None,
     Anchors::atRight},
    {Id::LargestLabel,
     ControlKind::Label,
     {226, 114, 46, 9},
     BrainraceTexts::largest,
     Style::Right,
     Anchors::atRight},
    {Id::SkinLabel,
     ControlKind::Label,
     {176, 130, 96, 9},
     BrainraceTexts::skin,
     Style::None,
     Anchors::atRight},
    {Id::SkinBar, ControlKind::Trackbar, {176, 140, 96, 14}, {}, Style::None, Anchors::atRight},
};
constexpr DialogTemplate kLayout{.id = 101,
                                 .width = 280,
                                 .height = 166,
                                 .controls = kControls,
                                 .title = BrainraceTexts::title,
                                 .frame = DialogFrame::Resizable};

/// An empty cell, the human's pieces, the computer's.
struct PieceColors {
    QColor empty, human, computer;
};
const PieceColors kImageSets[] = {
    {QColor(0x2d, 0x33, 0x3d), QColor(0x3d, 0x8b, 0xfd), QColor(0xf2, 0xa5, 0x3a)},
    {QColor(0xdd, 0xe3, 0xea), QColor(0xc2, 0x3b, 0x4b), QColor(0x2b, 0x5d, 0x8a)},
    {QColor(0x1c, 0x28, 0x23), QColor(0x8f, 0xd1, 0x6a), QColor(0xe6, 0xd4, 0x5a)},
    {QColor(0x10, 0x10, 0x10), QColor(0xff, 0xff, 0xff), QColor(0x88, 0x88, 0x88)},
};

}  // namespace

// --- the board -----------------------------------------------------------------------------------

void CellGridWindow::setGrid(const CellGrid& grid) {
    grid_ = grid;
    cursor_ = std::min(cursor_, grid.side() - 1);
    invalidate();
}

void CellGridWindow::setImageSet(int set) {
    if (set < 0 || set >= static_cast<int>(std::size(kImageSets))) return;
    imageSet_ = set;
    invalidate();
}

QRect CellGridWindow::cellRect(int column, int row) const {
    const int edge = std::min(size().width(), size().height()) / grid_.side();
    const QSize free = size() - QSize(edge, edge) * grid_.side();
    return {free.width() / 2 + column * edge, free.height() / 2 + (grid_.side() - 1 - row) * edge,
            edge, edge};
}

bool CellGridWindow::onPaint(QPainter& painter) {
    const PieceColors& colors = kImageSets[imageSet_];
    painter.fillRect(QRect(QPoint(), size()), colors.empty.darker(130));
    painter.setRenderHint(QPainter::Antialiasing);
    for (int column = 0; column < grid_.side(); ++column)
        for (int row = 0; row < grid_.side(); ++row) {
            const CellGrid::Cell cell = grid_.at(column, row);
            const QRect place = cellRect(column, row).adjusted(3, 3, -3, -3);
            painter.setPen(Qt::NoPen);
            painter.setBrush(cell == CellGrid::Empty   ? colors.empty
                             : cell == CellGrid::Human ? colors.human
                                                       : colors.computer);
            painter.drawEllipse(place);
            if (cell != CellGrid::Computer) continue;  // told apart without colours too
            painter.setBrush(colors.empty);
            painter.drawEllipse(place.center(), place.width() / 7, place.height() / 7);
        }
    if (!widget()->hasFocus()) return true;
    painter.setBrush(Qt::NoBrush);
    painter.setPen(QPen(colors.human, 1, Qt::DashLine));
    painter.drawRect(
        cellRect(cursor_, grid_.side() - 1).united(cellRect(cursor_, 0)).adjusted(1, 1, -2, -2));
    return true;
}

void CellGridWindow::play(int column) {
    const int row = grid_.lowestFree(column);
    if (row == grid_.side()) return;
    grid_.set(column, row, CellGrid::Human);
    invalidate();
    notifyParent(0);
}

bool CellGridWindow::onLButtonDown(QPoint point) {
    widget()->setFocus();
    for (int column = 0; column < grid_.side(); ++column)
        if (cellRect(column, grid_.lowestFree(column)).contains(point)) {
            cursor_ = column;
            play(column);
            return true;
        }
    return true;
}

bool CellGridWindow::onKeyDown(int key) {
    if (key == Qt::Key_Left || key == Qt::Key_Right) {
        cursor_ = std::clamp(cursor_ + (key == Qt::Key_Left ? -1 : 1), 0, grid_.side() - 1);
        invalidate();
        return true;
    }
    if (key == Qt::Key_Space) play(cursor_);
    return key == Qt::Key_Space;
}

// --- the dialog ----------------------------------------------------------------------------------

BrainraceDialog::BrainraceDialog() : Dialog(kLayout), game_(static_cast<unsigned>(tickMs())) {
    on(Msg::Clicked, EndCodes::cancel, [this] { afterClose(); });
    on(Msg::Clicked, NewGameButton, [this] { newGame(); });
    on(Msg::Clicked, TurnButton, [this] { makeTurnForMe(); });
    on(Msg::Clicked, RulesButton, [this] { onHelp(); });
    on(Msg::Scrolled, SizeBar, [this] { newGame(); });
    on(Msg::Scrolled, SkinBar, [this] { board_.setImageSet(skin_.position()); });
    on(Msg::Notify, Board, [this] { answerTurn(); });
}

void BrainraceDialog::initialise() {
    complexity_.setRange(0, 2);
    size_.setRange(0, CellGrid::kLargest - CellGrid::kSmallest);
    skin_.setRange(0, static_cast<int>(std::size(kImageSets)) - 1);
    newGame();
}

void BrainraceDialog::newGame() {
    board_.setGrid(CellGrid(CellGrid::kSmallest + std::max(size_.position(), 0)));
}

void BrainraceDialog::answerTurn() {
    game_.depth = 2 * std::max(complexity_.position(), 0) + 2;
    CellGrid board = board_.grid();
    const BrainraceGame::Result result = game_.step(board, CellGrid::Computer);
    board_.setGrid(board);
    finish(result);
}

void BrainraceDialog::makeTurnForMe() {
    game_.depth = 2 * std::max(complexity_.position(), 0) + 2;
    CellGrid board = board_.grid();
    game_.step(board, CellGrid::Human);
    board_.setGrid(board);
    answerTurn();
}

void BrainraceDialog::finish(BrainraceGame::Result result) {
    if (result == BrainraceGame::Result::GoesOn) return;
    showMessage(this, result == BrainraceGame::Result::HumanWon      ? BrainraceTexts::youWon
                      : result == BrainraceGame::Result::ComputerWon ? BrainraceTexts::computerWon
                                                                     : BrainraceTexts::draw);
    newGame();
}

void BrainraceDialog::onHelp() {
    showMessage(this, {.text = BrainraceTexts::rules, .caption = BrainraceTexts::rulesCaption});
}

}  // namespace vardex
