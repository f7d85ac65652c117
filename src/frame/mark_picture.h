#pragma once

#include <QImage>

#include "runtime/text.h"

namespace vardex {

/// The picture that a mark shows, for each frame anew. The file is read in the background, and
/// again when it changes; until then, this returns the last picture. A network drive that hangs
/// delays only the first frames, by a second together. Null if the file has never been read.
///
/// A mark may cover what nobody should see, so a copy in the data folder takes the place of a file
/// that is gone.
QImage markPicture(const String& path);

}  // namespace vardex
