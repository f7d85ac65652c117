#pragma once

#include <QColor>
#include <QRect>

#include "ui/mainwindow/skin_picture.h"

namespace vardex {

/// How the skin wants the cells.
struct CellLook {
    QColor body = Qt::black, frame = Qt::gray;
    QColor titleBar = Qt::darkGray, titleText = Qt::white;
    QColor selectedTitleBar = Qt::darkBlue, selectedTitleText = Qt::white;
    QColor motionFrame = Qt::red;
    SkinPicture noSignal, scheduled, headerButton, motion;
};

/// One cell of a CellBoard: where it is and in which state. What it shows is up to its kind.
class GridCell {
public:
    virtual ~GridCell() = default;
    virtual void draw(QPainter& painter, const CellLook& look) = 0;
    /// What a screen reader says of it.
    virtual String spokenText() const = 0;

    QRect place;
    bool selected = false, visible = false;
    bool zoomed = false;

    /// A press here opens the cell's menu. Empty in a cell too narrow for a title.
    QRect headerButtonRect() const;
    /// The lower right corner, where a cell is resized.
    QRect gripRect() const { return {place.right() - 9, place.bottom() - 9, 10, 10}; }

protected:
    QRect titleRect() const;
    /// Grows with the desktop's font.
    static int titleHeight();
};

}  // namespace vardex
