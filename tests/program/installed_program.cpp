#include "program/installed_program.h"

#include <QDirIterator>
#include <QProcess>

#include "runtime/files.h"
#include "runtime/paths.h"
#include "runtime/version.h"
#include "support/update_maker.h"

namespace vardex {

namespace {

const String kBuilt = String::fromUtf8(VARDEX_PROGRAM);
const String kEarlier = String::fromUtf8(VARDEX_EARLIER);

void copyFolder(const String& from, const String& to) {
    FileTools::createFolders(PathTools::parentFolder(to));
    outputOf(u"cp"_s, {u"-r"_s, from, to});
}

}  // namespace

InstalledProgram::InstalledProgram()
    : newVersion_(toString(outputOf(kBuilt, {u"--version"_s})).trimmed()) {
    outputOf(u"cmake"_s, {u"--install"_s, PathTools::parentFolder(kBuilt), u"--strip"_s,
                          u"--prefix"_s, folder_.filePath(u"stage"_s)});
    const String version = String::fromUtf8(programVersion());
    const String place = folder_.filePath(u"installed/lib/vardex/"_s + version);
    copyFolder(newFolder(), place);
    program_ = place + u"/vardex"_s;
    FileTools::copy(kEarlier, program_);
    FileTools::createFolders(PathTools::parentFolder(link()));
    QFile::link(u"../lib/vardex/%1/vardex"_s.arg(version), link());
}

String InstalledProgram::newFolder() const {
    return folder_.filePath(u"stage/lib/vardex/"_s + newVersion_);
}

ByteString InstalledProgram::newArchive() const {
    std::vector<ZippedFile> files;
    QDirIterator all(newFolder(), QDir::Files, QDirIterator::Subdirectories);
    while (all.hasNext()) {
        const String path = all.next();
        files.push_back(
            {toByteString(QDir(newFolder()).relativeFilePath(path)), FileTools::readFile(path)});
    }
    return zipOf(files);
}

void InstalledProgram::addNewVersion() const {
    copyFolder(newFolder(), installation().folderOf(newVersion_));
}

String InstalledProgram::versionOf(int pid) {
    const String program = QFileInfo(u"/proc/%1/exe"_s.arg(pid)).canonicalFilePath();
    return PathTools::fileNameOf(PathTools::parentFolder(program));
}

ByteString outputOf(const String& program, const StringList& arguments) {
    QProcess process;
    process.start(program, arguments);
    process.waitForFinished();
    return process.readAllStandardOutput();
}

}  // namespace vardex
