#include "archive/archive_paths.h"

#include <mutex>

#include "runtime/files.h"
#include "runtime/paths.h"

namespace vardex::ArchivePaths {

namespace {

struct ConfiguredRoot {
    std::mutex mutex;
    String folder;
    StringList earlier;  ///< since the start of the program
};

ConfiguredRoot& configuredRoot() {
    static ConfiguredRoot root;
    return root;
}

String photoFolder(const ArchiveTree& tree) {
    const bool motion = tree.kind == ArchiveKind::Motion;
    if (tree.destination.isEmpty() || (motion && tree.zone.isEmpty())) return {};
    const String folder =
        PathTools::join(sourceFolder(tree.kind, tree.source, tree.archive), FileNames::photo);
    return PathTools::join(
        motion ? PathTools::join(folder, PathTools::encodeFileName(tree.zone)) : folder,
        PathTools::encodeFileName(tree.destination));
}

}  // namespace

void setRoot(const String& configured) {
    const String before = root();
    const std::lock_guard guard(configuredRoot().mutex);
    configuredRoot().folder = configured;
    if (!configuredRoot().earlier.contains(before)) configuredRoot().earlier += before;
}

String root() {
    const std::lock_guard guard(configuredRoot().mutex);
    const String& folder = configuredRoot().folder;
    return folder.isEmpty() ? Paths::inData(FileNames::archive) : folder;
}

String chosenFolder(const String& path, const String& archive) {
    return PathTools::isBelow(path, archive) ? archive : PathTools::parentFolder(path);
}

String kindRoot(ArchiveKind kind, const String& archive) {
    return PathTools::join(archive.isEmpty() ? root() : archive,
                           kind == ArchiveKind::Motion ? FileNames::motion : FileNames::continuous);
}

String inCurrentRoot(const String& path) {
    std::unique_lock lock(configuredRoot().mutex);
    const StringList earlier = configuredRoot().earlier;
    lock.unlock();
    // The current one comes first: what lies there stays.
    for (const String& archive : StringList{root()} + earlier)
        for (const ArchiveKind kind : {ArchiveKind::Continuous, ArchiveKind::Motion})
            if (const String folder = kindRoot(kind, archive); PathTools::isBelow(path, folder))
                return kindRoot(kind) + path.mid(folder.size());
    return path;
}

String sourceFolder(ArchiveKind kind, const String& source, const String& archive) {
    return PathTools::join(kindRoot(kind, archive), PathTools::encodeFileName(source));
}

String videoFolder(ArchiveKind kind, const String& source, const String& archive) {
    return PathTools::join(sourceFolder(kind, source, archive), FileNames::video);
}

StringList extensions(ArchiveMedia media) {
    if (media == ArchiveMedia::Photo) return {u"jpg"_s, u"jpeg"_s, u"png"_s, u"bmp"_s, u"gif"_s};
    return {String(Extensions::video).mid(1), String(Extensions::deviceVideo).mid(1)};
}

String treeFolder(const ArchiveTree& tree) {
    return tree.media == ArchiveMedia::Video ? videoFolder(tree.kind, tree.source, tree.archive)
                                             : photoFolder(tree);
}

String folderPath(const ArchiveTree& tree, const String& date, const String& time) {
    const String folder = treeFolder(tree);
    if (folder.isEmpty() || date.isEmpty()) return time.isEmpty() ? folder : String();
    String path = date + (time.isEmpty() ? String() : u'/' + time);
    return PathTools::join(folder, path.replace(u'-', u'/').replace(u':', u'/'));
}

String folderAt(const ArchiveTree& tree, DateTime time) {
    const String folder = treeFolder(tree);
    const String path = dateTimeTextToPath(time.format());
    return path.isEmpty() ? folder : PathTools::join(folder, path);
}

String videoName(DateTime begin) { return begin.format().replace(u' ', u'_').replace(u':', u'-'); }

DateTime beginOfVideo(const String& path) {
    constexpr int kDate = 10, kAll = 19;
    const String name = PathTools::fileNameOf(path).left(kAll);
    return DateTime::parse(name.left(kDate) + u' ' + name.mid(kDate + 1).replace(u'-', u':'));
}

String dateTimeTextToPath(const String& text) {
    const StringList parts = splitString(text, u" "_s, {.skipEmpty = true});
    if (parts.size() != 2) return {};
    const StringList date = splitString(parts[0], u"-"_s, {.skipEmpty = true});
    const StringList time = splitString(parts[1], u":"_s, {.skipEmpty = true});
    if (date.size() != 3 || time.size() != 3) return {};
    return u"%1/%2/%3/%4/%5/"_s.arg(date[0], date[1], date[2], time[0], time[1]);
}

}  // namespace vardex::ArchivePaths
