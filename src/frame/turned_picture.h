#pragma once

#include <QTransform>

#include "settings/picture_shape.h"

/// Where the things are on a picture that was turned.
namespace vardex {

/// The size of the box around the turned picture.
QSize turnedSize(const PictureShape& picture);
/// Leads from the pixels of one turned picture to the same place on another one.
QTransform samePlace(const PictureShape& from, const PictureShape& to);

}  // namespace vardex
