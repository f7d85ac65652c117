#pragma once

#include <QTemporaryDir>

#include "app/updates/installation.h"

namespace vardex {

/// The program as a maintainer installs it, in a folder of the test.
class InstalledProgram {
public:
    InstalledProgram();

    String link() const { return folder_.filePath(u"bin/vardex"_s); }
    Installation installation() const { return *Installation::of(runningFile()); }
    String nextVersion() const { return nextVersion_; }
    /// As its maker publishes it.
    ByteString nextArchive() const;
    /// Puts the next version beside this one, complete. Nobody starts it yet.
    void addNextVersion() const;
    /// The version that a process runs.
    String versionOf(int pid) const;

private:
    String runningFile() const;

    const QTemporaryDir folder_;
    const String nextVersion_;
};

}  // namespace vardex
