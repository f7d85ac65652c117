#include "frame/marks.h"

#include <QFont>
#include <QFontMetricsF>
#include <QPainter>
#include <algorithm>
#include <cmath>

#include "frame/mark_picture.h"
#include "frame/picture.h"
#include "runtime/placeholders.h"

namespace vardex {

namespace {

/// A box filled with the mark's colour, a little larger than the text in its middle.
QImage textBox(const MarkSettings& settings, const String& text) {
    constexpr int kPixelsPerInch = 96;
    constexpr std::uint32_t kLeastPoints = 8, kMostPoints = 1000;
    QFont font(settings.font());
    font.setPixelSize(static_cast<int>(std::clamp(settings.fontSize(), kLeastPoints, kMostPoints)) *
                      kPixelsPerInch / 72);
    const QSizeF textSize = QFontMetricsF(font).size(0, text);
    const QSize size(static_cast<int>(textSize.width()) + 8,
                     static_cast<int>(textSize.height()) + 4);
    if (!Picture::isTaken(size)) return {};

    QImage box(size, QImage::Format_RGB32);
    box.fill(colorFromSetting(settings.color()));
    QPainter painter(&box);
    painter.setFont(font);
    painter.setPen(colorFromSetting(settings.textColor()));
    painter.drawText(box.rect(), Qt::AlignCenter, text);
    return box;
}

/// How large the mark is on that picture, in percent of its own size. A picture may cover
/// something, so it grows with those of the camera, but is never smaller than its own size.
int sizePercent(const MarkSettings& mark, const QSize& picture) {
    if (mark.kind() != MarkKinds::picture) return 100;
    const int percent = std::max(mark.scale(), 100);
    QSize before = mark.drawnOn();
    if (before.isEmpty()) return percent;
    const bool isTurned =
        (before.width() < before.height()) != (picture.width() < picture.height());
    if (isTurned) before.transpose();
    const double growth = std::max(double(picture.width()) / before.width(),
                                   double(picture.height()) / before.height());
    return std::max(static_cast<int>(std::ceil(percent * growth)), 100);
}

/// Scales a mark's distance from its edge to the free room on another picture, so that the mark
/// stays on the picture.
int sameDistance(int distance, int roomBefore, int room) {
    if (room == roomBefore || roomBefore <= 0) return distance;
    return static_cast<int>(std::lround(double(distance) * std::max(room, 0) / roomBefore));
}

}  // namespace

QColor colorFromSetting(std::uint32_t color) {
    return QColor(static_cast<int>(color & 0xff), static_cast<int>(color >> 8 & 0xff),
                  static_cast<int>(color >> 16 & 0xff));
}

std::uint32_t settingFromColor(const QColor& color) {
    return static_cast<std::uint32_t>(color.red() | color.green() << 8 | color.blue() << 16);
}

void drawMarks(QImage& image, const std::vector<MarkSettings>& marks, DateTime now) {
    if (marks.empty() || image.isNull()) return;
    QPainter painter(&image);
    for (const MarkSettings& mark : marks) DrawnMark(mark, now).draw(painter, image.size());
}

QSize rescaledSize(const QSize& size, int percent) {
    if (percent <= 0) return size;
    const QSize rescaled(static_cast<int>(std::int64_t{percent} * size.width() / 100),
                         static_cast<int>(std::int64_t{percent} * size.height() / 100));
    return Picture::isTaken(rescaled) ? rescaled : size;
}

DrawnMark::DrawnMark(const MarkSettings& settings, DateTime now) : settings_(settings) {
    const String kind = settings.kind();
    if (kind == MarkKinds::text)
        box_ = textBox(settings, settings.text());
    else if (kind == MarkKinds::dateTime)
        box_ = textBox(settings, markDateText(settings.text(), now));
    else if (kind == MarkKinds::picture)
        box_ = markPicture(settings.text());
}

QRect DrawnMark::placeOn(const QSize& picture) const {
    if (box_.isNull()) return {};
    const std::uint32_t flags = settings_.flags();
    const QSize before = settings_.drawnOn().isEmpty() ? picture : settings_.drawnOn();
    const QSize roomBefore = before - box_.size() * (sizePercent(settings_, before) * 0.01);
    const QSize size = box_.size() * (sizePercent(settings_, picture) * 0.01);
    const QSize room = picture - size;
    const int x = sameDistance(settings_.x(), roomBefore.width(), room.width());
    const int y = sameDistance(settings_.y(), roomBefore.height(), room.height());
    return {QPoint(flags & MarkEdges::right ? room.width() - x : x,
                   flags & MarkEdges::bottom ? room.height() - y : y),
            size};
}

void DrawnMark::draw(QPainter& painter, const QSize& picture) const {
    if (box_.isNull()) return;
    const double opacity = (100.0 - std::min(settings_.transparency(), 100U)) / 100;
    painter.setOpacity(opacity);
    painter.setRenderHint(QPainter::SmoothPixmapTransform);
    painter.drawImage(placeOn(picture), box_);
    painter.setOpacity(1);
}

void placeMark(MarkSettings mark, const QRect& place, const QSize& picture) {
    const std::uint32_t flags = mark.flags();
    mark.setX(flags & MarkEdges::right ? picture.width() - place.left() - place.width()
                                       : place.left());
    mark.setY(flags & MarkEdges::bottom ? picture.height() - place.top() - place.height()
                                        : place.top());
    mark.setScale(sizePercent(mark, picture));
    mark.setDrawnOn(picture);
}

String markDateText(const String& pattern, DateTime time) {
    const Calendar now = time.calendar();
    const auto twoDigits = [](int number) { return u"%1"_s.arg(number, 2, 10, QChar(u'0')); };
    const String year = String::number(now.year);
    return fillPlaceholders(pattern, {{u"h"_s, twoDigits(now.hour)},
                                      {u"i"_s, twoDigits(now.minute)},
                                      {u"i:"_s, twoDigits(now.minute) + u':'},
                                      {u"s"_s, twoDigits(now.second)},
                                      {u"y"_s, year},
                                      {u"yyy"_s, year.mid(1, 3)},
                                      {u"yy"_s, year.mid(2)},
                                      {u"m"_s, twoDigits(now.month)},
                                      {u"d"_s, twoDigits(now.day)}});
}

}  // namespace vardex
