#pragma once

#include <compare>
#include <optional>

#include "archive/archive_catalog.h"

namespace vardex {

/// The place in the archive that a page shows: what can be chosen there, what is chosen, and one
/// recording. Every function reads the archive's disk, which may take long, or for ever: call them
/// on a copy, in the background.
struct ArchivePlace {
    /// A day and a minute, by the names of their folders.
    struct Time {
        String day, minute;
        std::strong_ordering operator<=>(const Time&) const = default;
    };
    enum class Direction { Backward, Forward };

    explicit ArchivePlace(ArchiveMedia itsMedia) : media(itsMedia) {}

    /// The next enter() starts with the source and time that the user has chosen there.
    void goOnFrom(const ArchivePlace& other);
    /// The page is opened with its stored choice. Without one, or if nothing is left there, it
    /// shows the newest recording.
    void enter(ArchiveKind wantedKind, String wantedSource, String wantedDestination);

    // Each choice also makes those below it. The same time stays chosen, or the newest one if there
    // are no recordings of that day.
    void chooseKind(ArchiveKind chosen, const String& wantedSource,
                    const String& wantedDestination);
    void chooseSource(const String& chosen, const String& wantedDestination);
    void chooseDestination(const String& chosen);
    void chooseDay(const String& day);
    void chooseMinute(const String& minute);
    /// After some days or minutes were deleted: the same time stays chosen, or one next to it.
    void refresh();
    /// Reads the lists again. The same day and minute stay chosen, or none.
    void reread();
    void rereadMinutes();
    /// Others may have begun, or been deleted. The chosen one stays.
    void rereadDays();
    /// In a tree without recordings: stays until there is one.
    void lookForFirst();

    /// Skips `passedOver` recordings. At the end it stays at the last one.
    void step(Direction direction, int passedOver = 0);
    /// To the oldest recording, or to the newest.
    void goToEnd(Direction direction);
    /// Goes to the recording's neighbour if it has been deleted.
    void lookAgain();

    /// The last thing to do in the background: reads what the page needs to show the place.
    void prepare();

    /// The text by which the settings remember a destination.
    static String keyOf(const ArchiveTree& tree);
    String destination() const { return tree ? keyOf(*tree) : String(); }

    ArchiveMedia media;
    bool isChosen = false;  ///< the user has chosen a kind, source or destination
    ArchiveKind kind = ArchiveKind::Continuous;
    StringList sources;
    String source;
    std::vector<ArchiveTree> trees;  ///< one for each destination
    std::optional<ArchiveTree> tree;
    StringList days, minutes;  ///< oldest first
    Time time;
    Time sought;                   ///< the time to show for another source; empty: the newest
    bool isSoughtDeleted = false;  ///< just now: the next step leaves it, even within its minute
    /// Whether the chosen time follows the recording.
    bool isFollowing = true;
    std::optional<ArchiveTree> start;  ///< for the next enter()

    ArchiveCatalog catalog;
    String path;    ///< of the recording; empty if there is none
    Time recorded;  ///< when it began; the chosen time if there is none
    ByteString picture;
    bool isAtEnd = false;  ///< the last step() would have gone further
    bool mayHaveNext = false, hasPrevious = false;
    bool isDiskMissing = false;

private:
    void openMinute();
    void goToLastOfMinute();
    void follow();
};

}  // namespace vardex
