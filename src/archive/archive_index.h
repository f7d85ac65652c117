#pragma once

#include <optional>

#include "archive/archive_listing.h"
#include "archive/archive_paths.h"

namespace vardex {

/// What the archive holds, for the archive viewer and the web pages. Every call reads the disk
/// anew, and only the folders that it needs.
namespace ArchiveIndex {

/// The sources that have photos or videos of that kind.
StringList sources(ArchiveKind kind, ArchiveMedia media);
/// A source's photo trees: one for each destination, or each zone and destination.
std::vector<ArchiveTree> photoTrees(ArchiveKind kind, const String& source);

/// All photo trees, the continuous ones first.
std::vector<ArchiveTree> archiveTrees();
/// Those, and all video trees.
std::vector<ArchiveTree> allTrees();
/// The tree with the newest recording of that kind; nothing when there is none.
std::optional<ArchiveTree> newestTree(ArchiveMedia media);
/// A text that stands for the tree in a web address, and nothing else does.
String archiveKey(const ArchiveTree& tree);

/// The tree's days, "2024-05-07", oldest first. Those more than a day ahead of the clock stand
/// before all others: nobody knows when they were, and they are not the newest.
StringList listDates(const ArchiveTree& tree);
/// The day's minutes, "13:45", that have a folder.
StringList listTimes(const ArchiveTree& tree, const String& date);
/// The day's files, newest first. The date may come from a browser: anything but three numbers
/// gives nothing.
FileEntryList filesOfDay(const ArchiveTree& tree, const String& date,
                         const ArchiveQuery& query = {});

/// Removes the tree's empty days, or the empty minutes of one day, but nothing that somebody may
/// just be about to fill. Not for listings on behalf of a browser.
void removeEmptyFolders(const ArchiveTree& tree, const String& date = {});

}  // namespace ArchiveIndex

}  // namespace vardex
