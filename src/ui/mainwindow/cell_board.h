#pragma once

#include <memory>
#include <vector>

#include "ui/framework/custom_window.h"
#include "ui/mainwindow/grid_cell.h"

namespace vardex {

/// A window full of cells that the user can select, drag, resize at their lower right corner, bring
/// to the front and zoom with a double click. When the window changes its size the cells keep their
/// relative places. It does not know what the cells show.
class CellBoard : public CustomWindow {
public:
    using CustomWindow::CustomWindow;
    ~CellBoard() override;

    void addCell(std::unique_ptr<GridCell> cell);
    void clearCells();
    int cellCount() const { return static_cast<int>(cells_.size()); }

    QRect cellRect(int index) const;
    /// The place that the cell has, or goes back to from its zoom.
    QRect unzoomedRect(int index) const;
    /// Also ends its zoom.
    void setCellRect(int index, QRect place);
    void setCellVisible(int index, bool visible);
    void clearSelection() { select(-1); }
    int selectedCell() const { return selected_; }
    /// Fills the board with the cell, or puts it back.
    void toggleZoom(int index);

    /// The cells from the front to the back.
    const std::vector<int>& zOrder() const { return zOrder_; }
    /// Taken only when it names every cell once.
    void setZOrder(const std::vector<int>& order);

    void setLook(CellLook look, QColor background, QColor frame);

protected:
    virtual void drawEmptyState(QPainter&, const QRect&) {}
    /// The user wants the menu of a cell, or of the board.
    virtual void notifyCell(int /*index*/) {}
    virtual void notifyEmptyArea() {}

    /// Out of range: a bug of the caller's.
    GridCell& cell(int index) { return *cells_.at(std::size_t(index)); }
    bool isCell(int index) const { return index >= 0 && index < cellCount(); }
    void redrawCell(int index);
    void select(int index);

    void attach(QWidget* widget) override;
    bool onPaint(QPainter& painter) override;
    bool onSize(QSize size) override;
    bool onLButtonDown(QPoint point) override;
    bool onLButtonUp(QPoint point) override;
    bool onLButtonDblClk(QPoint point) override;
    bool onRButtonDown(QPoint point) override;
    bool onMouseMove(QPoint point) override;

private:
    int cellAt(QPoint point) const;
    bool isOverGrip(QPoint point) const;
    bool bringToFront(int index);
    void storeHomes();

    std::vector<std::unique_ptr<GridCell>> cells_;
    std::vector<int> zOrder_;
    int selected_ = -1;

    /// The places that the user gave the cells, on a board of that size.
    std::vector<QRect> homes_;
    QSize homeBoard_;

    struct Press {
        int cell = -1;
        bool resizing = false, moved = false;
        QPoint from;
        QRect place;
    } press_;

    CellLook look_;
    QColor background_ = Qt::black, frame_ = Qt::black;
};

}  // namespace vardex
