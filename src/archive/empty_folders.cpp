#include "archive/empty_folders.h"

#include "archive/archive_paths.h"
#include "archive/folder_scanner.h"
#include "runtime/files.h"
#include "runtime/paths.h"

namespace vardex {

namespace {

constexpr std::int64_t kQuietSeconds = 120;

bool isQuiet(const String& folder) {
    const DateTime changed = FileTools::lastWriteTimeLocal(folder);
    const DateTime now = DateTime::now();
    return changed.isSet() && (changed.addSeconds(kQuietSeconds) < now || now < changed);
}

bool liesInArchive(const String& folder) {
    return folder.startsWith(ArchivePaths::kindRoot(ArchiveKind::Continuous) + u'/') ||
           folder.startsWith(ArchivePaths::kindRoot(ArchiveKind::Motion) + u'/');
}

}  // namespace

void removeEmptyFoldersUpwards(const String& path, EmptyFolder which) {
    const bool any = which == EmptyFolder::Any;
    String folder = PathTools::removeTrailingSeparator(path);
    bool mayGo = any || isQuiet(folder);
    while (mayGo && liesInArchive(folder)) {
        const String above = PathTools::parentFolder(folder);
        mayGo = any || isQuiet(above);  // asked first: removing a folder changes the one above
        if (!FileTools::removeFolder(folder)) return;
        folder = above;
    }
}

void removeEmptyDay(const String& day) {
    StringList folders;  // the innermost first
    for (const String& hour : FolderScanner::folderNames(day)) {
        const String path = day + u'/' + hour;
        for (const String& minute : FolderScanner::folderNames(path))
            folders += path + u'/' + minute;
        folders += path;
    }
    for (String folder = day; liesInArchive(folder); folder = PathTools::parentFolder(folder))
        folders += folder;
    // Asked first: removing a folder changes the one above.
    folders.removeIf([](const String& folder) { return !isQuiet(folder); });
    for (const String& folder : folders) FileTools::removeFolder(folder);
}

}  // namespace vardex
