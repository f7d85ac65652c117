#include "ui/mainwindow/grid_cell.h"

#include <QFontMetrics>
#include <QGuiApplication>
#include <algorithm>

namespace vardex {

int GridCell::titleHeight() {
    return std::max(18, QFontMetrics(QGuiApplication::font()).height() + 4);
}

QRect GridCell::titleRect() const {
    constexpr int kNarrowest = 100;
    const QRect title(place.x() + 2, place.y() + 2, place.width() - 4, titleHeight());
    return title.width() < kNarrowest ? QRect() : title;
}

QRect GridCell::headerButtonRect() const {
    const QRect title = titleRect();
    if (title.isEmpty()) return {};
    const int side = title.height() - 2;
    return {title.x() + 3, title.y() + 1, side, side};
}

}  // namespace vardex
