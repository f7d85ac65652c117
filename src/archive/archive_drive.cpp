#include "archive/archive_drive.h"

#include <QTemporaryFile>

#include "archive/oldest_first.h"
#include "runtime/files.h"
#include "runtime/missing_disk.h"

namespace vardex {

ArchiveDrive ArchiveDrive::real() {
    return {.space =
                [](const String& folder) {
                    return Space{FileTools::freeBytes(folder), FileTools::totalBytes(folder)};
                },
            .oldest =
                [](const String& folder, const CleanupPlan& plan) {
                    const UnixTime now = std::time(nullptr);
                    const auto file = OldestFirst(now, {.before = now}, folder).next();
                    return file && isEnoughOld(plan, folder)
                               ? DateTime::fromUnixTime(file->lastWrite)
                               : DateTime();
                },
            .isWritable =
                [](const String& folder) {
                    return !isDiskMissing(folder) && FileTools::createPrivateFolder(folder) &&
                           QTemporaryFile(folder + u"/vardex-XXXXXX"_s).open();
                }};
}

}  // namespace vardex
