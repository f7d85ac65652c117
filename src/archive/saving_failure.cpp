#include "archive/saving_failure.h"

#include <fcntl.h>
#include <unistd.h>

#include <QFile>
#include <cerrno>
#include <cstdlib>
#include <cstring>

#include "archive/archive_paths.h"
#include "archive/archive_space.h"
#include "runtime/files.h"
#include "runtime/missing_disk.h"
#include "runtime/paths.h"

namespace vardex {

using Reason = SavingFailure::Reason;

namespace {

/// Whether a new file reaches the disk. A memory stick that was unplugged seems to accept files for
/// a while.
bool takesFile(const String& folder) {
    if (isDiskMissing(folder)) return false;
    ByteString name = QFile::encodeName(folder + u"/vardex-XXXXXX"_s);
    const int fd = mkostemp(name.data(), O_CLOEXEC);
    if (fd < 0) return false;
    const bool isTaken = FileTools::writeAll(fd, "?") && fsync(fd) == 0;
    close(fd);
    unlink(name.constData());
    return isTaken;
}

/// After an input/output error: whether the disk still takes files, only not in that folder.
bool isOnlyFolderBroken(const String& path) {
    const String folder = PathTools::parentFolder(path);
    if (takesFile(folder)) return false;  // the disk is back
    const String chosen = ArchivePaths::chosenFolder(path, ArchivePaths::root());
    const String other = chosen == folder ? PathTools::parentFolder(folder) : chosen;
    return FileTools::diskOf(other) == FileTools::diskOf(chosen) && takesFile(other);
}

Reason reasonOf(const String& path, int error) {
    switch (error) {
        case ENOSPC:
        case EDQUOT:
            return Reason::Full;
        case EIO:
            return isOnlyFolderBroken(path) ? Reason::NotWritable : Reason::NotConnected;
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

}  // namespace

SavingFailure SavingFailure::at(const String& path, int error) {
    const Reason reason = reasonOf(path, error);
    if (reason == Reason::Full) ArchiveSpace::reportFull(path);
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

SavingFailure SavingFailure::longestFile(const String& path) {
    return {Reason::Other, path, u"the file is as long as its disk allows"_s, false};
}

SavingFailure SavingFailure::noSound(const String& path) {
    return {Reason::NoSound, path, u"there is no sound, because the microphone does not open"_s};
}

SavingFailure SavingFailure::notEncoded(const String& path) {
    return {Reason::Other, path, u"the picture cannot be encoded"_s};
}

}  // namespace vardex
