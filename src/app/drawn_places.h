#pragma once

#include "settings/picture_shape.h"
#include "settings/source_settings.h"

/// Zones and marks in documents that don't say yet for which picture they were drawn: it is the
/// first that comes.
namespace vardex::DrawnPlaces {

bool lackPicture(const SourceSettings& source);
/// `picture` as the source hands it out. Those that know theirs keep it.
void setPicture(const SourceSettings& source, const PictureShape& picture);

}  // namespace vardex::DrawnPlaces
