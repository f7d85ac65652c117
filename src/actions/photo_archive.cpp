#include "actions/photo_archive.h"

#include <cerrno>
#include <cstring>

#include "archive/archive_file.h"
#include "archive/archive_space.h"
#include "frame/picture_files.h"
#include "runtime/paths.h"

namespace vardex::PhotoArchive {

Result store(const String& folder, std::int64_t tick, const PreparedPicture& picture) {
    if (!ArchiveSpace::hasFreeSpace(folder)) return {{}, u"no space left"_s};
    if (picture.jpeg().isEmpty()) return {{}, u"the picture cannot be encoded"_s};
    auto file =
        ArchiveFile::create(PathTools::join(folder, String::number(tick) + Extensions::picture));
    if (file && file->write(picture.jpeg())) return {file->path(), {}};
    const String failure = String::fromLocal8Bit(std::strerror(errno));
    if (file) file->discard();
    return {{}, failure};
}

}  // namespace vardex::PhotoArchive
