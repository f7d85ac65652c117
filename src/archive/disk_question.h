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
    /// `trust`: for how long an answer is good for the next caller, too. Pressing and releasing a
    /// button is one click.
    explicit DiskQuestion(Milliseconds trust = Milliseconds(300)) : trust_(trust) {}

    /// For a person who has clicked in a window, a disk may take this long.
    static constexpr Milliseconds kPatience{1000};
    /// After this time, people are told that the disk is not responding.
    static constexpr Milliseconds kAway{5000};

    enum class Answer {
        Yes,
        No,
        Soon,  ///< none yet
        Late,  ///< none for kPatience: the disk may only be busy, or have to wake up
        Away,  ///< none for kAway
    };
    /// Whether the folder's disk can be read. No: it is missing. Waits until the question has been
    /// open for `patience`.
    Answer ask(const String& folder, Milliseconds patience, const StopToken& stop = {});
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
