#include "archive/saving_failure.h"

#include <cerrno>
#include <cstring>

#include "archive/archive_paths.h"
#include "archive/archive_space.h"
#include "runtime/files.h"
#include "runtime/missing_disk.h"

namespace vardex {

using Reason = SavingFailure::Reason;

static Reason reasonOf(const String& path, int error) {
    switch (error) {
        case ENOSPC:
        case EDQUOT:
            return Reason::Full;
        case EIO:
        case ENODEV:
        case ENXIO:
        case ENOTCONN:
        case ESTALE:
        case EHOSTDOWN:
        case EHOSTUNREACH:
        case ETIMEDOUT:
            return Reason::NotConnected;
        default:
            if (isDiskMissing(path)) return Reason::NotConnected;
            if (ArchiveSpace::freeMb(path) == 0) return Reason::Full;
            return FileTools::folderExists(ArchivePaths::chosenFolder(path, ArchivePaths::root()))
                       ? Reason::NotWritable
                       : Reason::NoFolder;
    }
}

SavingFailure SavingFailure::at(const String& path, int error) {
    const Reason reason = reasonOf(path, error);
    String text =
        error == 0 ? u"the file cannot be written"_s : String::fromLocal8Bit(std::strerror(error));
    // If a disk is missing, the system's message is about the folder where it is usually mounted.
    if (reason == Reason::NotConnected) text = u"the disk is not connected (%1)"_s.arg(text);
    return {reason, path, text, reason != Reason::NotConnected};
}

SavingFailure SavingFailure::noRoom(const String& path) {
    if (ArchiveSpace::freeMb(path).value_or(0) > 0)
        return {Reason::OnlyReserveLeft, path, u"only the space to keep free is left"_s};
    return {Reason::Full, path, u"no space left"_s};
}

SavingFailure SavingFailure::noAnswer(const String& path) { return at(path, ETIMEDOUT); }

SavingFailure SavingFailure::cannotWait(const String& path) {
    SavingFailure failure = noAnswer(path);
    failure.isLost = true;
    return failure;
}

SavingFailure SavingFailure::tooSlow(const String& path) {
    return {Reason::TooSlow, path, u"some pictures are left out, because the disk is too slow"_s};
}

SavingFailure SavingFailure::noSound(const String& path) {
    return {Reason::NoSound, path, u"there is no sound, because the microphone does not open"_s};
}

SavingFailure SavingFailure::notEncoded(const String& path) {
    return {Reason::Other, path, u"the picture cannot be encoded"_s};
}

}  // namespace vardex
