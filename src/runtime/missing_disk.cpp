#include "runtime/missing_disk.h"

#include <mntent.h>
#include <unistd.h>

#include <QDir>
#include <QFile>
#include <QFileInfo>
#include <algorithm>
#include <filesystem>

#include "runtime/paths.h"

namespace vardex {

namespace {

namespace fs = std::filesystem;

/// The folders at which the list has a disk.
StringList foldersIn(const String& list) {
    StringList folders;
    std::FILE* const file = setmntent(QFile::encodeName(list).constData(), "re");
    if (!file) return folders;
    mntent entry{};
    char text[4096];
    while (getmntent_r(file, &entry, text, sizeof text))
        folders += QDir::cleanPath(QFile::decodeName(entry.mnt_dir));
    endmntent(file);
    return folders;
}

/// Without links, even if the last part of the path does not exist, or a link leads nowhere.
fs::path withoutLinks(const fs::path& path, int mostLinks = 40) {
    std::error_code error;
    const fs::path real = fs::canonical(path, error);
    if (!error || !path.has_relative_path() || mostLinks == 0) return error ? path : real;
    const fs::path parent = withoutLinks(path.parent_path(), mostLinks - 1);
    const fs::path target = fs::read_symlink(path, error);
    return error ? parent / path.filename() : withoutLinks(parent / target, mostLinks - 1);
}

String realPath(const String& path) {
    const fs::path clean = QFile::encodeName(QDir::cleanPath(path)).toStdString();
    return QDir::cleanPath(QFile::decodeName(withoutLinks(clean).c_str()));
}

/// Where the desktop mounts a removable disk that holds this path; empty if it is on none.
String removableDiskOf(const String& path) {
    static const String user = QFileInfo(QDir::homePath()).owner();
    for (const String& place : {u"/media/"_s + user, u"/run/media/"_s + user})
        if (path.startsWith(place + u'/'))
            return place + u'/' + path.mid(place.size() + 1).section(u'/', 0, 0);
    return {};
}

}  // namespace

bool isOwnFolder(const String& folder) {
    return geteuid() != 0 && access(QFile::encodeName(folder).constData(), W_OK) == 0;
}

bool isDiskMissing(const String& path, const String& expected, const String& mounted,
                   bool (*isOwn)(const String& folder)) {
    const StringList here = foldersIn(mounted);
    const auto isHere = [&](const String& disk) { return disk == u"/"_s || here.contains(disk); };
    const auto isMissing = [&](const String& disk) {
        // Only a disk that seems to be missing is looked at: any other may hang.
        if (!disk.startsWith(u'/') || isHere(disk)) return false;
        const String real = realPath(disk);
        return !isHere(real) && PathTools::isBelow(realPath(path), real);
    };
    if (std::ranges::any_of(foldersIn(expected), isMissing)) return true;

    const String removable = removableDiskOf(path), place = PathTools::parentFolder(removable);
    if (!isMissing(removable) || isHere(place)) return false;
    for (String folder = path; folder.size() > place.size();
         folder = PathTools::parentFolder(folder))
        if (isOwn(folder)) return false;
    return true;
}

}  // namespace vardex
