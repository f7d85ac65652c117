#pragma once

#include <optional>

#include "runtime/text.h"

namespace vardex {

/// A recording or picture while it is written: a file that did not exist before. No clean-up
/// deletes it, in this process or, where the disk has locks, another. The destructor closes it.
class ArchiveFile {
public:
    /// Makes the folder, then the file. When the name is taken it becomes "name_2", "name_3" and so
    /// on. Nothing when that fails; errno says why.
    static std::optional<ArchiveFile> create(const String& path);

    ArchiveFile(ArchiveFile&& other) noexcept;
    ArchiveFile& operator=(ArchiveFile&& other) noexcept;
    ~ArchiveFile();

    const String& path() const { return path_; }
    /// For somebody who writes by descriptor, or only keeps it safe while another writes the file
    /// by its path. Stays ours.
    int fd() const { return fd_; }

    /// Appends all the bytes, and tells the clean-up (ArchiveSpace) how much it was. False when
    /// that fails; errno says why, and the same bytes may be tried again.
    bool write(const ByteString& bytes);
    bool write(const void* bytes, std::size_t size);
    /// False once somebody deleted the file, or mounted a disk over it: whatever is written now is
    /// lost, or hidden. False as well when the disk does not say; errno has the reason.
    bool isStillThere() const;
    /// Closes and deletes a file that came to nothing.
    void discard();

private:
    ArchiveFile(String path, int fd) : path_(std::move(path)), fd_(fd) {}
    void close();

    String path_;
    int fd_ = -1;
};

enum class Deletion { Done, BeingWritten, Failed };
/// The only way to delete a file of the archive: leaves alone what somebody still writes.
Deletion deleteArchiveFile(const String& path);

}  // namespace vardex
