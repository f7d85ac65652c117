#pragma once

#include <QImage>

#include "runtime/datetime.h"

namespace vardex {

/// The picture that a mark shows, for each frame anew. The file is read in the background, and
/// again when it changes; until then, this returns the last picture. A network drive that hangs
/// delays only the first frames, by `patience` together. Null if the file has never been read, and
/// there is no copy.
QImage markPicture(const String& path, Milliseconds patience = std::chrono::seconds(1));

// A mark may cover what nobody should see, so it has to last when its file is gone. Both may wait
// for the disk.
/// Keeps a copy in the data folder, which from now on follows the file. If the file cannot be read
/// now, the copy is made as soon as markPicture() can.
void keepMarkPicture(const String& path);
void dropMarkPicture(const String& path);

}  // namespace vardex
