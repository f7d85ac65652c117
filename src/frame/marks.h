#pragma once

#include <QColor>
#include <QImage>
#include <vector>

#include "runtime/datetime.h"
#include "settings/image_settings.h"

class QPainter;

/// What is drawn over a picture, and how it is scaled, before it is stored or shown.
namespace vardex {

/// 0x00BBGGRR as the settings hold it.
QColor colorFromSetting(std::uint32_t color);
std::uint32_t settingFromColor(const QColor& color);

/// Draws the marks in their order. Whoever changes a picture gets their own copy of it.
void drawMarks(QImage& image, const std::vector<MarkSettings>& marks,
               DateTime now = DateTime::now());

/// That size in percent; the same for 0 and 100.
QSize rescaledSize(const QSize& size, int percent);
/// A new picture of that size in percent; the same one for 0 and 100.
QImage rescalePicture(const QImage& image, int percent);

/// One mark as it looks at some time; for windows that show and move marks one by one.
class DrawnMark {
public:
    /// Draws nothing when the kind is unknown or the picture file cannot be read.
    explicit DrawnMark(const MarkSettings& settings, DateTime now = DateTime::now());

    /// Where it lies on a picture of that size; empty when it draws nothing.
    QRect placeOn(const QSize& picture) const;
    void draw(QPainter& painter, const QSize& picture) const;

private:
    MarkSettings settings_;
    QImage box_;
};

/// The mark lies there from now on, by the edges that it counts from.
void placeMark(MarkSettings mark, const QRect& place, const QSize& picture);

/// Fills a date pattern: {y} {m} {d} {h} {i} {s} are year, month, day, hour, minute and second,
/// {yyy} and {yy} the last digits of the year, {i:} the minute with a colon behind it.
String markDateText(const String& pattern, DateTime time);

}  // namespace vardex
