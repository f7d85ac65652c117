#pragma once

#include "net/sending.h"
#include "runtime/thread.h"

namespace vardex {

/// Where a file goes on an FTP server.
struct FtpTarget {
    String server;  ///< may end with ":port"
    String folder;  ///< below the one that the login leads to, unless it begins with "/"
    String fileName;
    String user{}, password{};
    /// The server connects to this computer, not the other way round; but not if it wants
    /// encryption.
    bool isActive = false;

    /// From "server/folder/file", with or without "ftp://".
    static FtpTarget fromAddress(const String& address);
    bool isComplete() const { return !server.isEmpty() && !fileName.isEmpty(); }
};

namespace FtpUpload {

/// Tries up to three times to reach the server and to send the whole file. If only the answer to
/// that is missing, the file may be there, and is not sent again. Never creates folders.
SendResult put(const FtpTarget& target, const ByteString& bytes, const StopToken& stop,
               const SendTimes& times);

}  // namespace FtpUpload

}  // namespace vardex
