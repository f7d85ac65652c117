#include "ui/archiveviewer/archive_place.h"

#include <QTime>
#include <algorithm>

#include "archive/archive_index.h"
#include "runtime/files.h"
#include "runtime/missing_disk.h"

namespace vardex {

namespace {

ArchiveKind otherThan(ArchiveKind kind) {
    return kind == ArchiveKind::Motion ? ArchiveKind::Continuous : ArchiveKind::Motion;
}

String newestOf(const StringList& names) { return names.value(names.size() - 1); }

/// The day itself, or else the one before it; the oldest if there is none.
String dayFor(const String& wanted, StringList days) {
    if (wanted.isEmpty()) return newestOf(days);
    days.sort();  // those with an impossible date come first
    const auto after = std::upper_bound(days.begin(), days.end(), wanted);
    return after == days.begin() ? days.value(0) : *std::prev(after);
}

/// The minute that most likely shows what happened at that time.
String minuteFor(const String& time, const StringList& minutes, ArchiveKind kind) {
    if (time.isEmpty()) return newestOf(minutes);
    const auto after = std::upper_bound(minutes.begin(), minutes.end(), time);
    if (after == minutes.begin()) return minutes.value(0);
    const String& before = *std::prev(after);
    // A continuous recording had already begun by then; a moving person may have come here later.
    if (kind == ArchiveKind::Continuous || after == minutes.end()) return before;
    const auto clock = [](const String& minute) { return QTime::fromString(minute, u"HH:mm"_s); };
    return clock(time).secsTo(clock(*after)) < clock(before).secsTo(clock(time)) ? *after : before;
}

ArchivePlace::Time timeOf(const String& path) {
    return {ArchiveCatalog::dateTextOf(path), ArchiveCatalog::timeTextOf(path)};
}

/// The text by which a destination is remembered, without blanks around its names.
String trimmedKey(const String& key) {
    return ArchivePlace::keyOf({.source = {},
                                .destination = key.section(u':', -1).trimmed(),
                                .zone = key.section(u':', 0, -2).trimmed()});
}

}  // namespace

String ArchivePlace::keyOf(const ArchiveTree& tree) {
    return tree.zone.isEmpty() ? tree.destination : tree.zone + u':' + tree.destination;
}

// --- the choices ---------------------------------------------------------------------------------

void ArchivePlace::goOnFrom(const ArchivePlace& other) {
    if (!other.isChosen && other.sought.day.isEmpty()) return;
    isChosen |= other.isChosen;
    start = other.tree;
    sought = other.sought;
}

void ArchivePlace::enter(ArchiveKind wantedKind, String wantedSource, String wantedDestination) {
    const bool wasChosen = isChosen;
    const auto hasSource = [&](ArchiveKind of, const String& name) {
        return ArchiveIndex::sources(of, media).contains(name);
    };
    const auto isThere = [&](const String& name) {
        return hasSource(wantedKind, name) || hasSource(otherThan(wantedKind), name);
    };
    // An earlier version may have stored them with a blank, and recorded into such folders.
    if (const String name = wantedSource.trimmed(); name != wantedSource && isThere(name))
        wantedSource = name;
    const auto choose = [&](const ArchiveTree& chosen) {
        wantedKind = chosen.kind;
        wantedSource = chosen.source;
    };
    if (const auto newest =
            isThere(wantedSource) ? std::nullopt : ArchiveIndex::newestTree(media)) {
        choose(*newest);
        wantedDestination = keyOf(*newest);
    }
    const auto other = std::exchange(start, {});
    if (other) choose(*other);
    if (!hasSource(wantedKind, wantedSource) && hasSource(otherThan(wantedKind), wantedSource))
        wantedKind = otherThan(wantedKind);
    if (const String key = trimmedKey(wantedDestination);
        key != wantedDestination &&
        std::ranges::count(ArchiveIndex::photoTrees(wantedKind, wantedSource), key, keyOf) > 0)
        wantedDestination = key;
    // If there are only recordings of the other kind, show these.
    for (const ArchiveKind each : {wantedKind, otherThan(wantedKind), wantedKind}) {
        chooseKind(each, wantedSource, wantedDestination);
        if (!sources.isEmpty()) break;
    }
    // All its recordings may have been deleted with a file manager, which leaves folders.
    const bool isEmpty = !other && path.isEmpty() && !catalog.hasNext() && !catalog.hasPrevious();
    if (const auto newest = isEmpty ? ArchiveIndex::newestTree(media) : std::nullopt)
        chooseKind(newest->kind, newest->source, keyOf(*newest));
    isChosen = wasChosen;
}

void ArchivePlace::chooseKind(ArchiveKind chosen, const String& wantedSource,
                              const String& wantedDestination) {
    kind = chosen;
    sources = ArchiveIndex::sources(kind, media);
    chooseSource(sources.contains(wantedSource) ? wantedSource : sources.value(0),
                 wantedDestination);
}

void ArchivePlace::chooseSource(const String& chosen, const String& wantedDestination) {
    source = chosen;
    trees.clear();
    if (media == ArchiveMedia::Photo)
        trees = ArchiveIndex::photoTrees(kind, source);
    else if (!source.isEmpty())
        trees.push_back({kind, media, source, {}, {}});
    chooseDestination(wantedDestination);
}

void ArchivePlace::chooseDestination(const String& chosen) {
    isChosen = true;
    auto found = std::ranges::find(trees, chosen, keyOf);
    if (found == trees.end())  // in another zone, or in none
        found = std::ranges::find(trees, chosen.section(u':', -1), &ArchiveTree::destination);
    tree.reset();
    if (!trees.empty()) tree = found == trees.end() ? trees.front() : *found;
    refresh();
    if (sought.day.isEmpty() || time.day == sought.day) return;
    // The video of a night often begins the evening before.
    const String written = FileTools::lastWriteTimeLocal(path).format();
    if (time < sought && written >= sought.day + u' ' + sought.minute) return;
    const Time wanted = std::exchange(sought, {});
    refresh();
    sought = wanted;
}

void ArchivePlace::refresh() {
    days = tree ? ArchiveIndex::listDates(*tree) : StringList();
    time.day = dayFor(sought.day, days);
    minutes = tree ? ArchiveIndex::listTimes(*tree, time.day) : StringList();
    time.minute = minuteFor(time.day == sought.day ? sought.minute : String(), minutes, kind);
    isSoughtDeleted = false;
    catalog = {};
    if (tree) catalog.start(*tree, {}, ArchivePaths::extensions(media));
    openMinute();
    if (path.isEmpty() && !time.day.isEmpty()) {  // perhaps deleted with a file manager
        ArchiveIndex::removeEmptyFolders(*tree, time.day);
        if (!ArchiveIndex::listDates(*tree).contains(time.day)) return refresh();
    }
    if (media == ArchiveMedia::Video && !path.isEmpty() && time < sought) goToLastOfMinute();
}

void ArchivePlace::chooseDay(const String& day) {
    if (!tree) return;
    minutes = ArchiveIndex::listTimes(*tree, day);
    time.day = day;
    chooseMinute(newestOf(minutes));
}

void ArchivePlace::chooseMinute(const String& minute) {
    time.minute = minute;
    sought = time;
    openMinute();
}

void ArchivePlace::openMinute() {
    const String wanted = time.day + u' ' + time.minute;
    path = !time.minute.isEmpty() && catalog.seekTo(wanted) ? catalog.stepForward() : String();
    if (!path.isEmpty() && timeOf(path) == time) return;
    path.clear();
    catalog.seekTo(wanted);  // so that the next step leads to the recording after that minute
}

void ArchivePlace::goToLastOfMinute() {
    for (ArchiveCatalog ahead = catalog; timeOf(ahead.stepForward()) == time; catalog = ahead)
        path = ahead.currentPath();
}

void ArchivePlace::reread() {
    if (!tree) return;
    days = ArchiveIndex::listDates(*tree);
    if (!days.contains(time.day)) time.day.clear();
    rereadMinutes();
}

void ArchivePlace::rereadDays() {
    const StringList now = tree ? ArchiveIndex::listDates(*tree) : StringList();
    if (now.contains(time.day)) days = now;
}

void ArchivePlace::rereadMinutes() {
    if (!tree) return;
    minutes = ArchiveIndex::listTimes(*tree, time.day);
    if (!minutes.contains(time.minute)) time.minute.clear();
}

void ArchivePlace::lookForFirst() {
    ArchivePlace now = *this;
    now.refresh();
    if (now.path.isEmpty()) return;
    now.sought = now.time;
    *this = std::move(now);
}

// --- from one recording to the next --------------------------------------------------------------

void ArchivePlace::step(Direction direction, int passedOver) {
    for (int steps = 0; steps <= passedOver; ++steps) {
        ArchiveCatalog ahead = catalog;
        const String next =
            direction == Direction::Forward ? ahead.stepForward() : ahead.stepBackward();
        isAtEnd = next.isEmpty();
        if (isAtEnd) break;  // the catalog stays where it is
        catalog = std::move(ahead);
        path = next;
    }
    follow();
}

void ArchivePlace::goToEnd(Direction direction) {
    path = direction == Direction::Forward ? catalog.last() : catalog.first();
    isAtEnd = false;
    follow();
}

void ArchivePlace::lookAgain() {
    if (!path.isEmpty() && FileTools::exists(path)) return;
    if (!path.isEmpty()) step(Direction::Forward);
    if (!path.isEmpty() && isAtEnd) step(Direction::Backward);
    if (path.isEmpty() || isAtEnd)
        refresh();
    else
        reread();
}

void ArchivePlace::follow() {
    if (std::exchange(isSoughtDeleted, false)) sought = time;
    const Time now = timeOf(path);
    if (!isFollowing || path.isEmpty() || now == time) return;
    // A row may be missing, since the archive grows.
    if (!days.contains(now.day)) days = ArchiveIndex::listDates(*tree);
    if (now.day != time.day || !minutes.contains(now.minute))
        minutes = ArchiveIndex::listTimes(*tree, now.day);
    time = sought = now;
}

void ArchivePlace::prepare() {
    mayHaveNext = !path.isEmpty() || catalog.hasNext();  // there may be a new one at any time
    // The lists know it without the disk, except at their oldest row.
    recorded = path.isEmpty() ? time : timeOf(path);
    const bool isOlderListed = days.value(0) < recorded.day || minutes.value(0) < recorded.minute;
    hasPrevious = (!path.isEmpty() && isOlderListed) || catalog.hasPrevious();
    isDiskMissing = path.isEmpty() && vardex::isDiskMissing(ArchivePaths::root());
    if (media == ArchiveMedia::Photo) picture = FileTools::readFile(path);
}

}  // namespace vardex
