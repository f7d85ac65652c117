#include "destinations/photo_archive.h"

#include <fcntl.h>
#include <sys/stat.h>

#include <QFile>
#include <algorithm>
#include <cerrno>
#include <chrono>

#include "archive/archive_file.h"
#include "archive/archive_space.h"
#include "frame/picture_files.h"
#include "runtime/datetime.h"
#include "runtime/paths.h"

namespace vardex::PhotoArchive {

String pathOf(const String& folder, std::int64_t tick) {
    return PathTools::join(folder, String::number(tick) + Extensions::picture);
}

Result store(const String& folder, std::int64_t tick, const ByteString& jpeg) {
    if (!ArchiveSpace::hasFreeSpace(folder)) return {{}, SavingFailure::noRoom(folder)};
    if (jpeg.isEmpty()) return {{}, SavingFailure::notEncoded(folder)};
    const String path = pathOf(folder, tick);
    auto file = ArchiveFile::create(path);
    if (file && file->write(jpeg) && file->close()) {
        setTime(file->path(), tick);  // when it closes the file, a Windows share sets its own
        return {file->path()};
    }
    const SavingFailure failure = SavingFailure::at(path, errno);
    if (file) file->discard();
    return {{}, failure};
}

void setTime(const String& path, std::int64_t tick) {
    using namespace std::chrono;
    const Milliseconds age(std::max<std::int64_t>(tickMs() - tick, 0));
    const auto taken = duration_cast<Milliseconds>((system_clock::now() - age).time_since_epoch());
    const timespec time{taken.count() / 1000, taken.count() % 1000 * 1'000'000};
    const timespec times[] = {time, time};
    utimensat(AT_FDCWD, QFile::encodeName(path).constData(), times, 0);
}

}  // namespace vardex::PhotoArchive
