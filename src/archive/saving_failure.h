#pragma once

#include <cstdint>
#include <optional>

#include "runtime/datetime.h"
#include "runtime/text.h"

namespace vardex {

/// Why something could not be saved.
struct SavingFailure {
    enum class Reason {
        Full,
        OnlyReserveLeft,
        NotWritable,
        Refused,   ///< only this file, though its folder takes others
        Removed,   ///< while it was being written
        NoFolder,  ///< it cannot be created
        NotConnected,
        KeepsNothing,  ///< a server that creates files, but they stay empty
        TooSlow,       ///< only some pictures are left out
        NoSound,       ///< only the sound of a video is missing
        Other,
    };
    Reason reason = Reason::Other;
    String path;         ///< where it was to be saved
    String text;         ///< for the log
    bool isLost = true;  ///< false: it waits for its disk, or for the next file

    /// From the errno with which the system refused the file; 0 if there is none. May ask the disk,
    /// and wait for it. Wakes the clean-up if the disk is full.
    static SavingFailure at(const String& path, int error);
    /// There was too little free space to begin.
    static SavingFailure noRoom(const String& path);
    /// The disk is not responding.
    static SavingFailure noAnswer(const String& path);
    /// The same, and there is no memory left in which to wait for it.
    static SavingFailure cannotWait(const String& path);
    /// The disk takes less than the camera brings.
    static SavingFailure tooSlow(const String& path);
    /// The file is as long as its disk allows: the recording goes on in the next one.
    static SavingFailure longestFile(const String& path);
    /// The microphone is missing, or another program uses it.
    static SavingFailure noSound(const String& path);
    /// There is nothing to write: the picture is damaged, or there is no memory for it.
    static SavingFailure notEncoded(const String& path);
};

/// With a disk that does not take a file yet, so that it is tried again and again.
class Patience {
public:
    /// To be called after each failure. False if the file is lost: a disk that takes others, but
    /// not this one, has 10 seconds to change its mind.
    bool lasts(SavingFailure& failure, std::int64_t now = tickMs());

private:
    std::optional<std::int64_t> refusedSince_;  ///< a tick
};

}  // namespace vardex
