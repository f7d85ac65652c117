#include "program/installed_program.h"

#include <QFileInfo>
#include <QProcess>

#include "runtime/files.h"
#include "runtime/paths.h"

namespace vardex {

namespace {

ByteString outputOf(const String& program, const StringList& arguments) {
    QProcess process;
    process.start(program, arguments);
    process.waitForFinished();
    return process.readAllStandardOutput();
}

}  // namespace

InstalledProgram::InstalledProgram() {
    outputOf(u"cmake"_s, {u"--install"_s, PathTools::parentFolder(String::fromUtf8(VARDEX_PROGRAM)),
                          u"--strip"_s, u"--prefix"_s, folder_.path()});
}

String InstalledProgram::runningFile() const { return QFileInfo(link()).canonicalFilePath(); }

String InstalledProgram::addNextVersion() const {
    const String next = String::fromUtf8(VARDEX_NEXT);
    const String version = toString(outputOf(next, {u"--version"_s}).trimmed());
    const String from = installation().folderOf(installation().linkedVersion());
    outputOf(u"cp"_s, {u"-r"_s, from, installation().folderOf(version)});
    FileTools::copy(next, installation().programOf(version));
    return version;
}

String InstalledProgram::versionOf(int pid) const {
    const String program = QFileInfo(u"/proc/%1/exe"_s.arg(pid)).canonicalFilePath();
    return PathTools::fileNameOf(PathTools::parentFolder(program));
}

}  // namespace vardex
