#include "runtime/files.h"

#include <gtest/gtest.h>
#include <unistd.h>

#include <QDir>

#include "runtime/paths.h"
#include "support/other_disk.h"

namespace vardex {
namespace {

TEST(PathTools, AnyTextBecomesOneFileNameAndComesBack) {
    for (const String& text : {u"Front door"_s, u".."_s, u"."_s, u"a/b\\c:d*e?f\"g<h>i|j%k"_s,
                               u"Дверь 🚪"_s, u"new\nline"_s, u"%41"_s}) {
        const String name = PathTools::encodeFileName(text);
        EXPECT_FALSE(name.contains(u'/') || name.contains(u'.') || name.contains(u'\n'))
            << text.toStdString();
        EXPECT_EQ(PathTools::decodeFileName(name), text);
    }
    EXPECT_LE(PathTools::encodeFileName(String(400, QChar(0x416))).toUtf8().size(), 255);
}

TEST(PathTools, TakesPathsApart) {
    EXPECT_EQ(PathTools::extensionOf(u"/a.b/c"_s), u""_s);
    EXPECT_EQ(PathTools::removeExtension(u"/a.b/c.tar.gz"_s, PathTools::Folder::Keep),
              u"/a.b/c.tar"_s);
    EXPECT_EQ(PathTools::parentFolder(u"/a/b/"_s), u"/a"_s);
    EXPECT_EQ(PathTools::join(u"/a"_s, u"b"_s), u"/a/b"_s);
    EXPECT_EQ(PathTools::join(u""_s, u"b"_s), u""_s);
    EXPECT_EQ(PathTools::join(u"/a"_s, u""_s), u""_s);
    EXPECT_EQ(PathTools::join(u"/a//"_s, u"/b/"_s), u"/a/b"_s);
    EXPECT_EQ(PathTools::join(u"/"_s, u"b"_s), u"/b"_s);
}

TEST(PathTools, ALinkOutOfAFolderIsOutside) {
    const String root = Paths::temporary() + u"/inside"_s;
    FileTools::writeFile(root + u"/file"_s, "x");
    FileTools::writeFile(root + u"2/file"_s, "x");
    ASSERT_EQ(symlink("/etc", (root + u"/link"_s).toUtf8()), 0);
    EXPECT_TRUE(PathTools::isInside(root + u"/file"_s, root));
    EXPECT_FALSE(PathTools::isInside(root + u"2/file"_s, root));
    EXPECT_FALSE(PathTools::isInside(root + u"/link/passwd"_s, root));
    EXPECT_FALSE(PathTools::isInside(root + u"/../inside2/file"_s, root));
}

TEST(FileTools, WritesFilesWithTheLongestNames) {
    const String path = Paths::temporary() + u'/' + String(83, QChar(0x9580)) + u".txt"_s;
    EXPECT_TRUE(FileTools::writeFile(path, "x"));
    EXPECT_EQ(FileTools::readFile(path), "x");
}

TEST(FileTools, AFailedSaveLeavesTheOldFile) {
    const String path = Paths::temporary() + u"/kept.txt"_s;
    ASSERT_TRUE(FileTools::writeFile(path, "old"));
    EXPECT_FALSE(FileTools::replaceFile(path, [](const String& temporary) {
        FileTools::writeFile(temporary, "half");
        return false;
    }));
    EXPECT_EQ(FileTools::readFile(path), "old");
    EXPECT_FALSE(FileTools::createFile(path, "new"));
    EXPECT_EQ(FileTools::readFile(path), "old");
    EXPECT_TRUE(
        QDir(Paths::temporary()).entryList({u".new-*"_s}, QDir::Files | QDir::Hidden).isEmpty());
}

TEST(FileTools, AMemoryStickTakesNewFilesAndCopies) {
    const OtherDisk stick(OtherDisk::Kind::Fat);
    const String key = Paths::temporary() + u"/local.key"_s, copy = key + u".copy"_s;
    EXPECT_TRUE(FileTools::createFile(key, "first"));
    EXPECT_FALSE(FileTools::createFile(key, "second"));
    EXPECT_TRUE(FileTools::copy(key, copy));
    EXPECT_EQ(FileTools::readFile(copy), "first");
}

TEST(FileTools, DeletesNoTreeThatMatters) {
    const String folder = Paths::temporary() + u"/tree"_s,
                 outside = Paths::temporary() + u"/outside"_s;
    FileTools::writeFile(folder + u"/a/b/c"_s, "x");
    FileTools::writeFile(outside + u"/kept"_s, "x");
    ASSERT_EQ(symlink(outside.toUtf8(), (folder + u"/a/link"_s).toUtf8()), 0);
    EXPECT_FALSE(FileTools::deleteTree(u""_s));
    EXPECT_FALSE(FileTools::deleteTree(u"/"_s));
    EXPECT_FALSE(FileTools::deleteTree(QDir::homePath() + u"/.."_s));
    EXPECT_TRUE(FileTools::deleteTree(folder));
    EXPECT_FALSE(FileTools::exists(folder));
    EXPECT_TRUE(FileTools::exists(outside + u"/kept"_s));
}

}  // namespace
}  // namespace vardex
