#pragma once

#include "runtime/datetime.h"
#include "runtime/name.h"

namespace vardex {

/// The archive's folder below the data folder, its two trees, and the two folders of a source in
/// each.
namespace FileNames {
inline constexpr Name archive{u"archive"};
inline constexpr Name continuous{u"continuous"};
inline constexpr Name motion{u"motion"};
inline constexpr Name video{u"video"};
inline constexpr Name photo{u"photo"};
}  // namespace FileNames

namespace Extensions {
/// What the recorder writes, and what a device records itself.
inline constexpr Name video{u".ogv"};
inline constexpr Name deviceVideo{u".mkv"};
}  // namespace Extensions

/// What was recorded without any motion, and what a motion caused.
enum class ArchiveKind { Continuous, Motion };
enum class ArchiveMedia { Photo, Video };

/// One tree of the archive: recordings of one source that lie by date below one folder.
struct ArchiveTree {
    ArchiveKind kind = ArchiveKind::Continuous;
    ArchiveMedia media = ArchiveMedia::Photo;
    String source;
    String destination;  ///< for photos
    String zone;         ///< for photos of a motion
    bool operator==(const ArchiveTree&) const = default;
};

/// Where things lie in the archive:
/// root/kind/source/(video | photo/[zone/]destination)/year/month/day/hour/minute/file
namespace ArchivePaths {

/// The folder that the settings name; empty: the data folder's own archive.
void setRoot(const String& configured);
String root();
/// The disk of that folder is not there now. The data folder's own archive comes with its first
/// recording.
bool isDiskMissing();
/// While it lives, the archive lies there for this thread: to look into a folder that may become
/// the archive.
class OtherRoot {
public:
    explicit OtherRoot(const String& folder);
    ~OtherRoot();
    OtherRoot(const OtherRoot&) = delete;
    OtherRoot& operator=(const OtherRoot&) = delete;
};
String kindRoot(ArchiveKind kind);
String sourceFolder(ArchiveKind kind, const String& source);
/// Where the source's videos lie.
String videoFolder(ArchiveKind kind, const String& source);
/// Which files there are recordings; without the dot.
StringList extensions(ArchiveMedia media);
/// Empty when the tree lacks a name that its folder needs.
String treeFolder(const ArchiveTree& tree);
/// The tree's folder of a day ("2024-05-07") or of a minute of it ("13:45"). Empty for a time
/// without a date, so that nobody who means a minute gets the whole tree.
String folderPath(const ArchiveTree& tree, const String& date, const String& time = {});
/// The folder for what was recorded at that time.
String folderAt(const ArchiveTree& tree, DateTime time);

/// A film is named after the moment in which it begins: "2024-05-07_13-45-10", and its extension.
String filmName(DateTime begin);
/// No time for a film with any other name.
DateTime beginOfFilm(const String& path);

/// Whether a day, "2024-05-07", lies more than one ahead of the clock. Nobody knows when it was,
/// and it is not the newest.
bool isAheadOfClock(const String& date);

/// "2024-05-07 13:45:10" becomes "2024/05/07/13/45/"; empty for anything else.
String dateTimeTextToPath(const String& text);

}  // namespace ArchivePaths

}  // namespace vardex
