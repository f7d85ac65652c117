#include "ui/mainwindow/skin_frame.h"

#include <QPainter>
#include <algorithm>

namespace vardex {

void SkinFrame::setPictures(const ZipReader& package, const StringList& names) {
    pictures_ = {};
    if (names.size() != PartCount) return;
    std::array<SkinPicture, PartCount> pictures;
    for (int part = 0; part < PartCount; ++part) {
        pictures[std::size_t(part)] = SkinPicture::load(package, names[part]);
        if (pictures[std::size_t(part)].isNull()) return;
    }
    pictures_ = std::move(pictures);
}

void SkinFrame::draw(QPainter& painter, QSize window, const QColor& fill) const {
    const auto size = [this](Part part) { return pictures_[part].size(); };
    const int right = window.width(), bottom = window.height();
    painter.fillRect(QRect(QPoint(), window), fill);
    if (pictures_[TopLeft].isNull()) return;

    const auto draw = [&](Part part, int x, int y, int width, int height) {
        pictures_[part].draw(painter, QRect(x, y, width, height));
    };
    draw(Top, size(TopLeft).width(), 0, right - size(TopLeft).width() - size(TopRight).width(),
         size(Top).height());
    draw(Left, 0, size(TopLeft).height(), size(Left).width(),
         bottom - size(TopLeft).height() - size(BottomLeft).height());
    draw(Right, right - size(Right).width(), size(TopRight).height(), size(Right).width(),
         bottom - size(TopRight).height() - size(BottomRight).height());
    draw(Bottom, size(BottomLeft).width(), bottom - size(Bottom).height(),
         right - size(BottomLeft).width() - size(BottomRight).width(), size(Bottom).height());
    pictures_[TopLeft].draw(painter, QPoint(0, 0));
    pictures_[TopRight].draw(painter, QPoint(right - size(TopRight).width(), 0));
    pictures_[BottomLeft].draw(painter, QPoint(0, bottom - size(BottomLeft).height()));
    pictures_[BottomRight].draw(
        painter, QPoint(right - size(BottomRight).width(), bottom - size(BottomRight).height()));
}

}  // namespace vardex
