#include "archive/saving_failure.h"

#include <fcntl.h>
#include <linux/magic.h>
#include <sys/sysmacros.h>
#include <sys/vfs.h>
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

enum class Trial { Kept, NotKept, NotCreated };

/// Whether a new file reaches the disk. A memory stick that was unplugged seems to accept files for
/// a while. A server whose space is used up often has some left, but not enough for a picture.
Trial tryFile(const String& folder) {
    if (isDiskMissing(folder)) return Trial::NotCreated;
    ByteString name = QFile::encodeName(folder + u"/vardex-XXXXXX"_s);
    const int fd = mkostemp(name.data(), O_CLOEXEC);
    if (fd < 0) return Trial::NotCreated;
    const bool isWritten = FileTools::writeAll(fd, ByteString(256 << 10, '?')) && fsync(fd) == 0;
    const bool isKept = close(fd) == 0 && isWritten;
    unlink(name.constData());
    return isKept ? Trial::Kept : Trial::NotKept;
}

/// Whether a program provides the folder, and not from a disk of this computer.
bool isOnServer(const String& folder) {
    struct statfs status{};
    const auto disk = FileTools::diskOf(folder);
    return disk && major(*disk) == 0 &&
           statfs(QFile::encodeName(folder).constData(), &status) == 0 &&
           status.f_type == FUSE_SUPER_MAGIC;
}

/// An input/output error may mean anything: some servers know no other one.
Reason afterInputOutputError(const String& path) {
    const String folder = PathTools::parentFolder(path);
    const Trial here = tryFile(folder);
    if (here == Trial::Kept) return Reason::Refused;
    const String chosen = ArchivePaths::chosenFolder(path, ArchivePaths::root());
    const String other = chosen == folder ? PathTools::parentFolder(folder) : chosen;
    const Trial elsewhere =
        FileTools::diskOf(other) == FileTools::diskOf(chosen) ? tryFile(other) : Trial::NotCreated;
    if (elsewhere == Trial::Kept) return Reason::NotWritable;
    const bool isCreated = here == Trial::NotKept || elsewhere == Trial::NotKept;
    return isCreated && isOnServer(chosen) ? Reason::KeepsNothing : Reason::NotConnected;
}

Reason reasonOf(const String& path, int error) {
    switch (error) {
        case ENOSPC:
        case EDQUOT:
            return Reason::Full;
        case EIO:
            return afterInputOutputError(path);
        case ENODEV:
        case ENXIO:
        case ENOTCONN:
        case ESTALE:
        case EHOSTDOWN:
        case EHOSTUNREACH:
        case ETIMEDOUT:
        case EAGAIN:
            return Reason::NotConnected;
        default:
            if (isDiskMissing(path)) return Reason::NotConnected;
            if (ArchiveSpace::freeMb(path) == 0) return Reason::Full;
            if (!FileTools::folderExists(ArchivePaths::chosenFolder(path, ArchivePaths::root())))
                return Reason::NoFolder;
            return error == ENOENT ? Reason::Removed : Reason::NotWritable;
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
    const bool isWaiting = reason == Reason::NotConnected || reason == Reason::KeepsNothing ||
                           reason == Reason::Refused;
    return {reason, path, text, !isWaiting};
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
    return {Reason::NoSound, path, u"there is no sound, because the microphone does not open"_s,
            false};
}

SavingFailure SavingFailure::notEncoded(const String& path) {
    return {Reason::Other, path, u"the picture cannot be encoded"_s};
}

bool Patience::lasts(SavingFailure& failure, std::int64_t now) {
    constexpr std::int64_t kPatienceMs = 10'000;
    if (failure.reason != Reason::Refused) {
        refusedSince_.reset();
    } else {
        if (!refusedSince_) refusedSince_ = now;
        failure.isLost = now - *refusedSince_ >= kPatienceMs;
    }
    return !failure.isLost;
}

}  // namespace vardex
