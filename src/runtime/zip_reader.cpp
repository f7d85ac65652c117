#include "runtime/zip_reader.h"

#include <unzip.h>

#include <QFile>
#include <algorithm>

namespace vardex {

namespace {

constexpr uLong kLargestEntry = 64 * 1024 * 1024;

String currentName(unzFile archive, unz_file_info& info) {
    char name[1024];
    if (unzGetCurrentFileInfo(archive, &info, name, sizeof name, nullptr, 0, nullptr, 0) != UNZ_OK)
        return {};
    return String::fromUtf8(
        name, static_cast<qsizetype>(std::min<uLong>(info.size_filename, sizeof name)));
}

}  // namespace

bool ZipReader::open(const String& path) {
    close();
    if (!path.isEmpty()) archive_ = unzOpen(QFile::encodeName(path).constData());
    return isOpen();
}

void ZipReader::close() {
    if (archive_) unzClose(archive_);
    archive_ = nullptr;
}

StringList ZipReader::listEntries() const {
    StringList names;
    for (const Entry& entry : entries()) names.append(entry.name);
    return names;
}

std::vector<ZipReader::Entry> ZipReader::entries() const {
    std::vector<Entry> entries;
    unz_file_info info{};
    for (int found = isOpen() ? unzGoToFirstFile(archive_) : UNZ_END_OF_LIST_OF_FILE;
         found == UNZ_OK; found = unzGoToNextFile(archive_)) {
        const String name = currentName(archive_, info);
        if (!name.isEmpty() && !name.endsWith(u'/'))
            entries.push_back({name, static_cast<std::int64_t>(info.uncompressed_size)});
    }
    return entries;
}

bool ZipReader::goTo(const String& name) const {
    return isOpen() && !name.isEmpty() && !name.endsWith(u'/') &&
           unzLocateFile(archive_, name.toUtf8().constData(), 1) == UNZ_OK;
}

ByteString ZipReader::readEntry(const String& name) const {
    unz_file_info info{};
    if (!goTo(name) || currentName(archive_, info).isEmpty() ||
        info.uncompressed_size > kLargestEntry || unzOpenCurrentFile(archive_) != UNZ_OK)
        return {};
    ByteString bytes(static_cast<qsizetype>(info.uncompressed_size), '\0');
    const int read =
        unzReadCurrentFile(archive_, bytes.data(), static_cast<unsigned>(bytes.size()));
    const bool sound = unzCloseCurrentFile(archive_) == UNZ_OK;  // compares the checksum
    return sound && read == bytes.size() ? bytes : ByteString();
}

}  // namespace vardex
