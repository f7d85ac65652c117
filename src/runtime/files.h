#pragma once

#include <cstdint>
#include <functional>
#include <optional>

#include "runtime/datetime.h"
#include "runtime/text.h"

namespace vardex::FileTools {

bool exists(const String& path);
bool folderExists(const String& path);

/// All missing levels; true when the folder exists afterwards.
bool createFolders(const String& path);
/// As createFolders, but if the last one was missing, nobody else can look into it.
bool createPrivateFolder(const String& path);

/// Nothing when the file cannot be read or is larger than `most`.
std::optional<ByteString> read(const String& path, std::int64_t most = std::int64_t{1} << 30);
/// As read(), an empty text standing for nothing.
ByteString readFile(const String& path);

enum class Access { Everyone, OwnerOnly };
/// Replaces the file in one step: after a crash there is the old content or the new one. Creates
/// missing folders.
bool writeFile(const String& path, const ByteString& bytes, Access access = Access::Everyone);
/// As writeFile for everyone, but does not wait for the disk: for pictures, which come all the
/// time.
bool writePicture(const String& path, const ByteString& bytes);
/// As writeFile, but never replaces a file that is there: then it answers false.
bool createFile(const String& path, const ByteString& bytes, Access access = Access::Everyone);
/// As writeFile, the content being written by `save` under the temporary name that it is given
/// (with the extension of `path`); an old file stays when it answers false.
bool replaceFile(const String& path, const std::function<bool(const String& temporaryPath)>& save);

/// To an open file, in as many pieces as it takes; errno says why it failed.
bool writeAll(int fd, QByteArrayView bytes);

/// The names in the folder have reached the disk when it answers true.
bool syncFolder(const String& folder);
/// As syncFolder, with everything below it.
bool syncTree(const String& folder);

bool remove(const String& path);
/// Only an empty folder.
bool removeFolder(const String& path);
/// Never follows a link, and refuses the root, the home folder and whatever lies above it.
bool deleteTree(const String& path);

/// Through a temporary name: the target is replaced only by a complete copy, which has the
/// original's time. `mayGoOn` is asked after each megabyte, with the bytes copied so far. When it
/// fails errno says why.
bool copy(const String& from, const String& to,
          const std::function<bool(std::int64_t bytes)>& mayGoOn = {});
bool move(const String& from, const String& to);
/// Waits until everything that was written to the disk of that path is there: a memory stick may be
/// pulled out then. When it fails errno says why.
bool flushDisk(const String& path);

/// Removes from the folder what a killed process had begun to write there.
void removeLeftovers(const String& folder);

/// Renames a file that is of no use now but may be to somebody: to "name.damaged", or that with a
/// number. Nothing there is ever replaced. The new path; empty when it stays where it is.
String setAside(const String& path);

/// No time when there is no such file.
DateTime lastWriteTimeLocal(const String& path);

/// Tells whether a file changed; unlike its time in the local clock it never lies.
struct Stamp {
    std::int64_t modifiedNs = 0;
    std::int64_t size = -1;
    bool operator==(const Stamp&) const = default;
};
Stamp stamp(const String& path);

/// Free bytes for this user on the file system of the path, or of its nearest existing parent;
/// nothing when it does not know, as some on the network and in user space.
std::optional<std::int64_t> freeBytes(const String& path);
/// All bytes of that file system.
std::optional<std::int64_t> totalBytes(const String& path);

}  // namespace vardex::FileTools
