#pragma once

#include <QProcess>
#include <QTemporaryDir>

#include "net/sending.h"

namespace vardex {

/// A server that strangers have written, as a process on loopback that ends with the test. The
/// scripts in support/servers/ say which there are.
class RealServer {
public:
    /// `arguments` follow the folder into which it puts what it gets.
    explicit RealServer(const String& script, const StringList& arguments = {});
    ~RealServer();

    /// 0 when it does not run.
    int port() const { return port_; }
    /// What it got; nothing when there is no such file.
    ByteString file(const String& name) const;
    String path(const String& name) const { return folder_.filePath(name); }
    StringList files(const String& folder) const;

private:
    QTemporaryDir folder_;
    QProcess process_;
    int port_ = 0;
};

/// Every time that a server is given, a hundredth of it.
SendTimes hundredths();

}  // namespace vardex
