#include "archive/oldest_first.h"

#include <QDateTime>
#include <algorithm>

#include "archive/archive_index.h"
#include "runtime/paths.h"

namespace vardex {

namespace {

constexpr std::int64_t kSecond = 1'000'000'000;
/// The year 2100: later than any clock. Twice this many nanoseconds still fit into a key.
constexpr UnixTime kLatest = 4'102'444'800;

UnixTime unixTime(DateTime local) {
    const Calendar time = local.calendar();
    return QDateTime({time.year, time.month, time.day}, {time.hour, time.minute})
        .toSecsSinceEpoch();
}

}  // namespace

OldestFirst::OldestFirst(UnixTime now, const CleanupPlan& plan, const String& archive)
    : latest_(now + 86'400), before_(plan.before), unknownAge_(plan.unknownAge) {
    for (const ArchiveTree& tree : ArchiveIndex::allTrees(archive))
        addFolder(ArchivePaths::treeFolder(tree), {});
}

std::optional<OldestFirst::File> OldestFirst::next() {
    while (!entries_.empty()) {
        const Entry entry = entries_.top();
        entries_.pop();
        if (!entry.name.isEmpty())
            return File{entry.folder->path + u'/' + entry.name, entry.size, entry.written,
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
        const UnixTime written = entry.modifiedNs / kSecond;
        add(written, written, {entry.modifiedNs, folder, entry.name, entry.size, written});
    }
    if (folder->filesLeft == 0) emptyFolders_ += folder->path;
}

void OldestFirst::addFolder(const String& path, const DateFolder& date) {
    const auto folder = std::make_shared<Folder>(Folder{path, date, 0});
    if (!date.start().isSet()) return entries_.push({INT64_MIN, folder, {}, 0, 0});
    // Files are written after their folder's time; an hour earlier covers the end of summer time.
    const UnixTime begin = std::min(unixTime(date.start()) - 3600, kLatest);
    const UnixTime end = unixTime(date.end()) + 3600;
    add(begin, end, {begin * kSecond, folder, {}, 0, 0});
}

void OldestFirst::add(UnixTime begin, UnixTime end, Entry entry) {
    const bool isAhead = begin > latest_, mayBeAhead = end > latest_, isUnset = end < kEarliest;
    const bool isKept = unknownAge_ == UnknownAge::Keep;
    if (isKept ? begin >= before_ || isUnset : begin >= before_ && !mayBeAhead) return;
    if (mayBeAhead && !isAhead)
        entry.key = INT64_MIN;  // a folder: its content decides
    else if (isAhead && unknownAge_ == UnknownAge::DeleteFirst)
        entry.key += INT64_MIN;
    else if (isUnset && unknownAge_ == UnknownAge::DeleteLast)
        entry.key += kLatest * kSecond;
    entries_.push(std::move(entry));
}

bool isEnoughOld(const CleanupPlan& plan, const String& archive,
                 const std::function<bool()>& mayGoOn) {
    if (plan.leastBytes == 0) return true;
    OldestFirst files(std::time(nullptr), plan, archive);
    std::int64_t bytes = 0;
    while (bytes < plan.leastBytes && (!mayGoOn || mayGoOn())) {
        const auto file = files.next();
        if (!file) break;
        bytes += file->size;
    }
    return bytes >= plan.leastBytes;
}

}  // namespace vardex
