#include "program/installed_program.h"

#include <QDirIterator>
#include <QFileInfo>
#include <QProcess>

#include "runtime/files.h"
#include "runtime/paths.h"
#include "support/update_maker.h"

namespace vardex {

namespace {

ByteString outputOf(const String& program, const StringList& arguments) {
    QProcess process;
    process.start(program, arguments);
    process.waitForFinished();
    return process.readAllStandardOutput();
}

}  // namespace

InstalledProgram::InstalledProgram()
    : nextVersion_(toString(outputOf(String::fromUtf8(VARDEX_NEXT), {u"--version"_s}).trimmed())) {
    outputOf(u"cmake"_s, {u"--install"_s, PathTools::parentFolder(String::fromUtf8(VARDEX_PROGRAM)),
                          u"--strip"_s, u"--prefix"_s, folder_.path()});
}

String InstalledProgram::runningFile() const { return QFileInfo(link()).canonicalFilePath(); }

ByteString InstalledProgram::nextArchive() const {
    const QDir folder(installation().folderOf(installation().linkedVersion()));
    std::vector<ZippedFile> files;
    QDirIterator all(folder.path(), QDir::Files, QDirIterator::Subdirectories);
    while (all.hasNext()) {
        const String path = all.next(), name = folder.relativeFilePath(path);
        const bool isProgram = name == u"vardex"_s;
        files.push_back({toByteString(name),
                         FileTools::readFile(isProgram ? String::fromUtf8(VARDEX_NEXT) : path)});
    }
    return zipOf(files);
}

void InstalledProgram::addNextVersion() const {
    const String from = installation().folderOf(installation().linkedVersion());
    outputOf(u"cp"_s, {u"-r"_s, from, installation().folderOf(nextVersion_)});
    FileTools::copy(String::fromUtf8(VARDEX_NEXT), installation().programOf(nextVersion_));
}

String InstalledProgram::versionOf(int pid) const {
    const String program = QFileInfo(u"/proc/%1/exe"_s.arg(pid)).canonicalFilePath();
    return PathTools::fileNameOf(PathTools::parentFolder(program));
}

}  // namespace vardex
