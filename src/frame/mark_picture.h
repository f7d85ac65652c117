#pragma once

#include <QImage>

#include "runtime/text.h"

namespace vardex {

/// The picture that a mark shows, for each frame anew. The file is read in the background, and
/// again when it changes; until then, this returns the last picture. A network drive that hangs
/// delays only the first frames, by a second together. Null if the file has never been read.
QImage markPicture(const String& path);

}  // namespace vardex
