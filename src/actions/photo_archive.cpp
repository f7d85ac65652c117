#include "actions/photo_archive.h"

#include <cerrno>

#include "archive/archive_file.h"
#include "archive/archive_space.h"
#include "frame/picture_files.h"
#include "runtime/paths.h"

namespace vardex::PhotoArchive {

Result store(const String& folder, std::int64_t tick, const ByteString& jpeg) {
    if (!ArchiveSpace::hasFreeSpace(folder)) return {{}, SavingFailure::noRoom(folder)};
    if (jpeg.isEmpty()) return {{}, SavingFailure::notEncoded(folder)};
    auto file =
        ArchiveFile::create(PathTools::join(folder, String::number(tick) + Extensions::picture));
    if (file && file->write(jpeg)) return {file->path()};
    const SavingFailure failure = SavingFailure::at(folder, errno);
    if (file) file->discard();
    return {{}, failure};
}

}  // namespace vardex::PhotoArchive
