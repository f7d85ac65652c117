#include "app/start_menu.h"

#include <gtest/gtest.h>

#include <QDirIterator>
#include <QTemporaryDir>

#include "program/installed_program.h"
#include "runtime/files.h"
#include "runtime/paths.h"

namespace vardex {
namespace {

TEST(StartMenu, AnInstalledProgramComesAndGoes) {
    const QTemporaryDir folder;
    const String prefix = folder.filePath(u"my programs"_s),
                 built = String::fromUtf8(VARDEX_PROGRAM);
    outputOf(u"cmake"_s, {u"--install"_s, PathTools::parentFolder(built), u"--prefix"_s, prefix});
    const String entry =
        toString(FileTools::readFile(prefix + u"/share/applications/vardex.desktop"_s));
    EXPECT_TRUE(entry.contains(u"Exec=\"%1/bin/vardex\"\n"_s.arg(prefix))) << entry.toStdString();
    const auto isThere = [&] {
        return QDirIterator(prefix + u"/share"_s, QDir::AllEntries | QDir::NoDotAndDotDot)
            .hasNext();
    };
    EXPECT_TRUE(isThere());
    removeFromStartMenu(
        *Installation::of(QFileInfo(prefix + u"/bin/vardex"_s).canonicalFilePath()));
    EXPECT_FALSE(isThere());
}

}  // namespace
}  // namespace vardex
