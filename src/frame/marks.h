#pragma once

#include <QImage>
#include <vector>

#include "runtime/settings_kinds.h"

/// What is drawn over a picture, and how it is scaled, before it is stored or shown.
namespace vardex {

/// 0x00BBGGRR as the settings hold it.
QColor colorFromSetting(std::uint32_t color);

/// Draws the items in their order. Whoever changes a picture gets their own copy of it.
void applyMarkingItems(QImage& image, const std::vector<MarkingItemSettings>& items,
                       DateTime now = DateTime::now());

/// A new picture of that size in percent; the same one for 0 and 100.
QImage rescalePicture(const QImage& image, int percent);

}  // namespace vardex
