#include "support/fake_installation.h"

#include <QDirIterator>
#include <QProcess>

#include "runtime/bytes.h"
#include "runtime/files.h"

namespace vardex {

FakeInstallation::FakeInstallation(const String& before, const String& linked)
    : program_(folder_.filePath(u"lib/vardex/%1/vardex"_s.arg(linked))) {
    addVersion(before);
    addVersion(linked);
    QDir(folder_.path()).mkdir(u"bin"_s);
    QFile::link(u"../lib/vardex/%1/vardex"_s.arg(linked), folder_.filePath(u"bin/vardex"_s));
}

void FakeInstallation::addVersion(const String& version) const {
    const String folder = folder_.filePath(u"lib/vardex/"_s + version),
                 file = folder + u"/vardex"_s;
    FileTools::writeFile(file, script(toByteString(version)));
    QFile::setPermissions(file, QFile::permissions(file) | QFile::ExeOwner);
    FileTools::writeFile(folder + u"/resources/help/page"_s, "old help");
}

ByteString FakeInstallation::script(const ByteString& version) const {
    return "#!/bin/sh\necho $0 >>" + toByteString(trace()) + "\necho " + version + '\n';
}

std::vector<ZippedFile> FakeInstallation::version(const ByteString& version) const {
    return {{"vardex", script(version)},
            {"resources/help/page", "new help"},
            {"resources/nothing", ""}};
}

String FakeInstallation::startedVersion() const {
    QProcess process;
    process.start(folder_.filePath(u"bin/vardex"_s));
    process.waitForFinished();
    return toString(process.readAllStandardOutput()).trimmed();
}

std::string FakeInstallation::files() const {
    StringList files;
    QDirIterator all(folder_.path(),
                     QDir::AllEntries | QDir::Hidden | QDir::System | QDir::NoDotAndDotDot,
                     QDirIterator::Subdirectories);
    while (all.hasNext()) {
        const QFileInfo file(all.next());
        if (file.absolutePath() == folder_.path()) continue;
        const ByteString content = file.isFile() ? FileTools::readFile(file.filePath()) : "";
        files += u"%1 %2 %3 %4"_s.arg(file.filePath(), file.symLinkTarget())
                     .arg(int(file.permissions()), 0, 16)
                     .arg(crc32(content));
    }
    files.sort();
    return files.join(u'\n').toStdString();
}

}  // namespace vardex
