// All files of a program that loads this library first (LD_PRELOAD) seem to lie on a Windows share.
#include "support/other_disk.h"

namespace {
const OtherDisk share(OtherDisk::Kind::WindowsShare);
}
