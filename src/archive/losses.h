#pragma once

#include <mutex>
#include <optional>
#include <vector>

#include "runtime/datetime.h"

namespace vardex {

class KeyStore;

/// Something that a destination has lost, or that people have to know.
struct Loss {
    enum class Kind {
        Sending,
        Saving,
        Copies,  ///< those in the archive of what was sent
        Note,    ///< `reason` says all
    };
    String source, destination;
    Kind kind = Kind::Sending;
    String reason = {};
    bool isLate = false;  ///< it may still arrive, and then nothing was lost
};

/// What was lost is written down until somebody presses OK: one line for each destination, whether
/// it has lost one picture or fifty. Any thread may write.
class LossList {
public:
    /// The program's own. The others are for tests.
    static LossList& all();

    /// Continues the list that is stored there; null: begins an empty one.
    void keepIn(KeyStore* keys);

    /// False if the same is already written down, and nobody has read it yet.
    bool add(const Loss& loss, DateTime now = DateTime::now());
    /// It works again, or no longer exists as it was. Notes go, and so does a line about something
    /// that was only late. The reason matters for a note only.
    void end(const Loss& loss, DateTime now = DateTime::now());

    /// What nobody has read yet, a paragraph for each destination and its sources. Without those
    /// that the reader is told of anyway.
    String text(const std::vector<Loss>& told = {}) const;
    /// Whether it is time to show it: at most once an hour for the same destination.
    bool isDue(std::int64_t tick) const;
    void noteShown(std::int64_t tick);
    /// Somebody has pressed OK. What has been lost since noteShown() stays.
    void noteRead();

    /// Writes the changes to the disk. No other call here waits for it.
    void store();
    /// The same in the background, for all(): to be called every second.
    void storeSoon();

private:
    struct Line {
        Loss loss{};
        DateTime began{}, ended{};  ///< `ended` is not set while it lasts
        bool isRead = false;        ///< and has lost nothing since
        bool isShown = false;
        std::optional<std::int64_t> shownAt{};
    };

    std::mutex storing_;  ///< one writer at a time
    mutable std::mutex mutex_;
    std::vector<Line> lines_;
    bool hasChanged_ = false, isStoring_ = false;
    KeyStore* keys_ = nullptr;
};

/// A note for people that the log has, too.
void tellPeople(const String& news);

}  // namespace vardex
