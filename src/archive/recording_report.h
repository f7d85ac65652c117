#pragma once

#include <optional>
#include <vector>

#include "runtime/text.h"

namespace vardex {

/// Why something could not be saved.
struct SavingFailure {
    enum class Reason { Full, OnlyReserveLeft, NotWritable, NotConnected, Other };
    Reason reason = Reason::Other;
    String path;  ///< where it was to lie
    String text;  ///< for the log

    /// By what the system said when it refused the file; 0: nothing.
    static SavingFailure at(const String& path, int error);
    /// Too little was free there to begin.
    static SavingFailure noRoom(const String& path);
    /// The disk does not answer.
    static SavingFailure noAnswer(const String& path);
    /// There is nothing to write: the picture is damaged, or there is no memory for it.
    static SavingFailure notEncoded(const String& path);
};

/// Something that is not being saved now.
struct RecordingTrouble {
    String source, destination;
    SavingFailure::Reason reason = SavingFailure::Reason::Other;
    bool operator==(const RecordingTrouble&) const = default;

    /// For the user: what is affected, and why.
    String text() const;
};

/// How saving goes for one destination, or for a source that records by itself. What is wrong can
/// be asked for from anywhere and on any thread.
class RecordingReport {
public:
    RecordingReport() = default;
    ~RecordingReport() { forget(); }
    RecordingReport(const RecordingReport&) = delete;

    /// After every attempt; without a failure it has worked.
    void add(const String& source, const String& destination,
             const std::optional<SavingFailure>& failure);
    /// Nothing is to be saved any more, or it is to be done otherwise.
    void forget();

    /// Of all sources, by name.
    static std::vector<RecordingTrouble> troubles();
    /// Forgets full and missing disks that are neither by now: the next motion may be far. Asks
    /// them.
    static void lookAgain();
};

}  // namespace vardex
