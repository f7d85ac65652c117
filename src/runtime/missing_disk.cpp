#include "runtime/missing_disk.h"

#include <mntent.h>

#include <QDir>
#include <QFile>
#include <QFileInfo>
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

bool isDiskMissing(const String& path, const String& expected, const String& mounted) {
    const StringList here = foldersIn(mounted);
    const auto isHere = [&](const String& disk) { return disk == u"/"_s || here.contains(disk); };
    StringList disks = foldersIn(expected);
    disks += removableDiskOf(path);
    for (const String& disk : disks) {
        // Only a disk that seems to be missing is looked at: any other may hang.
        if (!disk.startsWith(u'/') || isHere(disk)) continue;
        const String real = realPath(disk);
        if (!isHere(real) && PathTools::isBelow(realPath(path), real)) return true;
    }
    return false;
}

}  // namespace vardex
