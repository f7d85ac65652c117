#include "webserver/served_folder.h"

#include <QFileInfo>

#include "runtime/paths.h"

namespace vardex {

std::unique_ptr<QFile> ServedFolder::open(const String& path) const {
    const String full = PathTools::join(folder_, path);
    if (!QFileInfo(full).isFile() || !PathTools::isInside(full, folder_)) return nullptr;
    auto file = std::make_unique<QFile>(full);
    return file->open(QIODevice::ReadOnly) ? std::move(file) : nullptr;
}

ByteString ServedFolder::read(const String& path) const {
    constexpr qint64 kMostBytes = 32 * 1024 * 1024;
    const std::unique_ptr<QFile> file = open(path);
    return file && file->size() <= kMostBytes ? file->read(file->size()) : ByteString();
}

}  // namespace vardex
