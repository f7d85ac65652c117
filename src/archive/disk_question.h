#pragma once

#include <functional>
#include <memory>
#include <mutex>

#include "runtime/thread.h"

namespace vardex {

/// Asks a disk for callers that must not wait for it: it may be on the network, and slow or gone.
/// The question is asked in the background and stays open until its answer comes. Meanwhile all
/// callers share it, so a disk that hangs holds up only one thread.
class DiskQuestion {
public:
    /// `trust`: for how long an answer is good for the next caller, too.
    explicit DiskQuestion(Milliseconds trust = Milliseconds(0)) : trust_(trust) {}

    enum class Answer {
        Yes,
        No,
        Late,  ///< none yet: the disk may only be busy, or have to wake up
        Away,  ///< none for kAway
    };
    static constexpr Milliseconds kAway{5000};

    /// Whether the archive can be read. Waits until the question has been open for `patience`.
    Answer askForArchive(Milliseconds patience, const StopToken& stop = {});
    /// The same for any question about a path. It must own everything that it uses, because it may
    /// outlive this object.
    Answer ask(const String& path, std::function<bool()> question, Milliseconds patience,
               const StopToken& stop = {});

private:
    struct Open;
    std::shared_ptr<Open> open(const String& path, std::function<bool()> question);

    const Milliseconds trust_;
    std::mutex mutex_;
    std::shared_ptr<Open> last_;
};

}  // namespace vardex
