#include "runtime/files.h"

#include <gtest/gtest.h>
#include <unistd.h>

#include <QDir>

#include "runtime/paths.h"

namespace vardex {
namespace {

TEST(PathTools, AnyTextBecomesOneFileNameAndComesBack) {
    for (const char* text :
         {"Front door", "..", ".", "a/b\\c:d*e?f\"g<h>i|j%k", "Дверь 🚪", "new\nline", "%41"}) {
        const String name = PathTools::encodeFileName(text);
        EXPECT_FALSE(name.contains('/') || name.contains('.') || name.contains('\n')) << text;
        EXPECT_EQ(PathTools::decodeFileName(name), text);
    }
    EXPECT_LE(PathTools::encodeFileName(String(400, QChar(0x416))).toUtf8().size(), 255);
}

TEST(PathTools, TakesPathsApart) {
    EXPECT_EQ(PathTools::extensionOf("/a.b/c"), "");
    EXPECT_EQ(PathTools::removeExtension("/a.b/c.tar.gz", PathTools::Folder::Keep), "/a.b/c.tar");
    EXPECT_EQ(PathTools::parentFolder("/a/b/"), "/a");
    EXPECT_EQ(PathTools::join("/a", "b"), "/a/b");
    EXPECT_EQ(PathTools::join("", "b"), "");
    EXPECT_EQ(PathTools::join("/a", ""), "");
    EXPECT_EQ(PathTools::join("/a//", "/b/"), "/a/b");
    EXPECT_EQ(PathTools::join("/", "b"), "/b");
}

TEST(PathTools, ALinkOutOfAFolderIsOutside) {
    const String root = Paths::temporary() + "/inside";
    FileTools::writeFile(root + "/file", "x");
    FileTools::writeFile(root + "2/file", "x");
    ASSERT_EQ(symlink("/etc", (root + "/link").toUtf8()), 0);
    EXPECT_TRUE(PathTools::isInside(root + "/file", root));
    EXPECT_FALSE(PathTools::isInside(root + "2/file", root));
    EXPECT_FALSE(PathTools::isInside(root + "/link/passwd", root));
    EXPECT_FALSE(PathTools::isInside(root + "/../inside2/file", root));
}

TEST(FileTools, AFailedSaveLeavesTheOldFile) {
    const String path = Paths::temporary() + "/kept.txt";
    ASSERT_TRUE(FileTools::writeFile(path, "old"));
    EXPECT_FALSE(FileTools::replaceFile(path, [](const String& temporary) {
        FileTools::writeFile(temporary, "half");
        return false;
    }));
    EXPECT_EQ(FileTools::readFile(path), "old");
    EXPECT_FALSE(FileTools::createFile(path, "new"));
    EXPECT_EQ(FileTools::readFile(path), "old");
    EXPECT_TRUE(
        QDir(Paths::temporary()).entryList({".new-*"}, QDir::Files | QDir::Hidden).isEmpty());
}

TEST(FileTools, DeletesNoTreeThatMatters) {
    const String folder = Paths::temporary() + "/tree", outside = Paths::temporary() + "/outside";
    FileTools::writeFile(folder + "/a/b/c", "x");
    FileTools::writeFile(outside + "/kept", "x");
    ASSERT_EQ(symlink(outside.toUtf8(), (folder + "/a/link").toUtf8()), 0);
    EXPECT_FALSE(FileTools::deleteTree(""));
    EXPECT_FALSE(FileTools::deleteTree("/"));
    EXPECT_FALSE(FileTools::deleteTree(QDir::homePath() + "/.."));
    EXPECT_TRUE(FileTools::deleteTree(folder));
    EXPECT_FALSE(FileTools::exists(folder));
    EXPECT_TRUE(FileTools::exists(outside + "/kept"));
}

}  // namespace
}  // namespace vardex
