#pragma once

#include <QTemporaryDir>

#include "app/updates/installation.h"

namespace vardex {

/// An earlier version of the program, installed in a folder of the test. The one that was built is
/// an update for it.
class InstalledProgram {
public:
    InstalledProgram();

    /// What people start.
    String link() const { return folder_.filePath(u"installed/bin/vardex"_s); }
    Installation installation() const { return *Installation::of(program_); }

    String newVersion() const { return newVersion_; }
    /// Its folder as "cmake --install" leaves it.
    String newFolder() const;
    /// Its archive, as a maintainer publishes it.
    ByteString newArchive() const;
    /// Puts it beside the earlier one, complete. Nobody starts it yet.
    void addNewVersion() const;

    /// The version that a process runs.
    static String versionOf(int pid);

private:
    const QTemporaryDir folder_;
    const String newVersion_;
    String program_;
};

/// What a program writes until it ends.
ByteString outputOf(const String& program, const StringList& arguments);

}  // namespace vardex
