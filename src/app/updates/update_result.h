#pragma once

#include "runtime/text.h"

namespace vardex {

/// Why an update did not come about.
enum class UpdateFault {
    None,
    NoAnswer,        ///< the server cannot be reached
    NotSigned,       ///< its offer comes from somebody else, or was changed on the way
    Unreadable,      ///< signed, but no offer that this program understands
    OtherProcessor,  ///< the offer is for another kind of computer
    OldOffer,        ///< somebody sends an earlier one again
    UnsafeNames,     ///< in the offer or in an archive
    NoFile,          ///< a file of the offer cannot be loaded
    WrongFile,       ///< its size or its hash is not what the offer says
    BadArchive,      ///< damaged, or far too large
    Disk,            ///< no room, or no right to write
    DoesNotRun,      ///< the new program does not start on this computer
    Busy,            ///< another instance is updating the same installation
};

/// How a check or an installation has ended.
struct UpdateResult {
    enum class Kind {
        Cancelled,
        CannotInstall,  ///< this program may not replace itself, and there is a new version
        CheckFailed,    ///< there is no offer to rely on
        InstallFailed,
        NothingOffered,
        Newest,     ///< what is installed
        Available,  ///< only after a check
        Installed,
    } kind = Kind::Cancelled;
    UpdateFault fault = UpdateFault::None;
};

}  // namespace vardex
