#include "archive/oldest_first.h"

#include "archive/archive_index.h"
#include "runtime/paths.h"

namespace vardex {

OldestFirst::OldestFirst() {
    for (const ArchiveTree& tree : ArchiveIndex::allTrees())
        addFolder(ArchivePaths::treeFolder(tree), {});
}

std::optional<OldestFirst::File> OldestFirst::next(DateTime before) {
    while (!entries_.empty() && entries_.top().key < before) {
        const Entry entry = entries_.top();
        entries_.pop();
        if (!entry.name.isEmpty())
            return File{entry.folder->path + u'/' + entry.name, entry.size, entry.key,
                        --entry.folder->filesLeft == 0};
        read(entry.folder);
    }
    return std::nullopt;
}

void OldestFirst::read(const std::shared_ptr<Folder>& folder) {
    if (!folder->date.isMinute()) {
        for (const String& name : FolderScanner::folderNames(folder->path))
            if (const auto date = folder->date.child(name))
                addFolder(folder->path + u'/' + name, *date);
        return;
    }
    ArchiveQuery everything;
    everything.withEmpty = true;
    for (const FileEntry& entry : FolderScanner::scanFolder(folder->path, everything)) {
        if (entry.isFolder) continue;
        ++folder->filesLeft;
        entries_.push({entry.lastWriteTime(), folder, entry.name, entry.size});
    }
    if (folder->filesLeft == 0) emptyFolders_ += folder->path;
}

void OldestFirst::addFolder(const String& path, const DateFolder& date) {
    // Files are written after their folder's time; an hour earlier covers the end of summer time.
    const DateTime key = date.start().isSet() ? date.start().addSeconds(-3600) : DateTime();
    entries_.push({key, std::make_shared<Folder>(Folder{path, date, 0}), {}, 0});
}

}  // namespace vardex
