#include "archive/missing_disk.h"

#include <mntent.h>

#include <QFile>

#include "archive/archive_paths.h"

namespace vardex {

namespace {

/// The folders at which the list has a disk.
StringList foldersIn(const String& list) {
    StringList folders;
    std::FILE* const file = setmntent(QFile::encodeName(list).constData(), "re");
    if (!file) return folders;
    mntent entry{};
    char text[4096];
    while (getmntent_r(file, &entry, text, sizeof text))
        folders += QFile::decodeName(entry.mnt_dir);
    endmntent(file);
    return folders;
}

}  // namespace

bool isOnMissingDisk(const String& folder, const String& known, const String& mounted) {
    const StringList here = foldersIn(mounted);
    for (const String& disk : foldersIn(known))
        if (disk != u"/"_s && ArchivePaths::isBelow(folder, disk) && !here.contains(disk))
            return true;
    return false;
}

}  // namespace vardex
