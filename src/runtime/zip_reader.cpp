#include "runtime/zip_reader.h"

#include <unzip.h>

#include <QFile>
#include <algorithm>
#include <cstring>

namespace vardex {

namespace {

constexpr uLong kLargestEntry = 64 * 1024 * 1024;

/// An archive in memory, as minizip reads it. It belongs to the open archive.
struct MemoryZipStream {
    ByteString data;
    long position = 0;
};

MemoryZipStream& streamOf(voidpf stream) { return *static_cast<MemoryZipStream*>(stream); }

zlib_filefunc_def memoryFunctions(MemoryZipStream* stream) {
    zlib_filefunc_def functions{};
    functions.opaque = stream;
    functions.zopen_file = [](voidpf opaque, const char*, int) -> voidpf { return opaque; };
    functions.zread_file = [](voidpf, voidpf stream, void* buffer, uLong count) -> uLong {
        MemoryZipStream& from = streamOf(stream);
        const long left = std::max(0L, static_cast<long>(from.data.size()) - from.position);
        const uLong read = std::min(count, static_cast<uLong>(left));
        std::memcpy(buffer, from.data.constData() + (left ? from.position : 0), read);
        from.position += static_cast<long>(read);
        return read;
    };
    functions.zwrite_file = [](voidpf, voidpf, const void*, uLong) -> uLong { return 0; };
    functions.ztell_file = [](voidpf, voidpf stream) -> long { return streamOf(stream).position; };
    functions.zseek_file = [](voidpf, voidpf stream, uLong offset, int origin) -> long {
        MemoryZipStream& in = streamOf(stream);
        const long from = origin == SEEK_SET   ? 0
                          : origin == SEEK_CUR ? in.position
                                               : static_cast<long>(in.data.size());
        in.position = from + static_cast<long>(offset);
        return 0;
    };
    functions.zclose_file = [](voidpf, voidpf stream) -> int {
        delete &streamOf(stream);
        return 0;
    };
    functions.zerror_file = [](voidpf, voidpf) -> int { return 0; };
    return functions;
}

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

bool ZipReader::openMemory(const ByteString& bytes) {
    close();
    if (bytes.isEmpty()) return false;
    auto* stream = new MemoryZipStream{bytes};
    zlib_filefunc_def functions = memoryFunctions(stream);
    archive_ = unzOpen2("memory", &functions);  // closes the stream itself when it fails
    return isOpen();
}

void ZipReader::close() {
    if (archive_) unzClose(archive_);
    archive_ = nullptr;
}

StringList ZipReader::listEntries() const {
    StringList names;
    unz_file_info info{};
    for (int found = isOpen() ? unzGoToFirstFile(archive_) : UNZ_END_OF_LIST_OF_FILE;
         found == UNZ_OK; found = unzGoToNextFile(archive_)) {
        const String name = currentName(archive_, info);
        if (!name.isEmpty() && !name.endsWith(u'/')) names.append(name);
    }
    return names;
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
