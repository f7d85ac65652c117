#include "archive/archive_index.h"

#include <QDir>

#include "archive/path_template.h"
#include "archive_test.h"

namespace vardex {
namespace {

class ArchiveIndexTest : public ArchiveTest {};

String u(const char* text) { return String::fromUtf8(text); }

TEST_F(ArchiveIndexTest, FindsEveryTreeAgainWhateverItsNames) {
    const std::vector<ArchiveTree> trees = {
        photos(u("../../etc"), u("a/b")),
        photos(u("Двор"), u("50%A6 ¦ \"x\".")),
        motionPhotos(u("Gate: left¦right")),
        motionPhotos(u("..")),
    };
    StringList keys;
    for (const ArchiveTree& tree : trees) {
        addFile(tree, u("2024-05-07 13:45:10"), u("1.jpg"));
        EXPECT_TRUE(ArchivePaths::treeFolder(tree).startsWith(ArchivePaths::root() + u'/'));
        keys += ArchiveIndex::archiveKey(tree);
    }
    EXPECT_EQ(keys.removeDuplicates(), 0);
    for (const ArchiveTree& found : ArchiveIndex::allPhotoTrees()) {
        EXPECT_EQ(std::count(trees.begin(), trees.end(), found), 1);
        EXPECT_TRUE(keys.removeOne(ArchiveIndex::archiveKey(found)));
    }
    EXPECT_TRUE(keys.isEmpty());
}

TEST_F(ArchiveIndexTest, NeverMeansMoreThanADay) {
    EXPECT_EQ(ArchivePaths::folderPath(photos(), {}, u("13:45")), String());
    EXPECT_EQ(ArchivePaths::folderPath(motionPhotos({}), u("2024-05-07")), String());
    addFile(photos(), u("2024-05-07 13:45:10"), u("1.jpg"));
    for (const char* date : {"", "2024", "2024-05", "../../..", "2024-05-..", "2024-05-07/13"})
        EXPECT_TRUE(ArchiveIndex::filesOfDay(photos(), u(date)).empty()) << date;
}

TEST_F(ArchiveIndexTest, ListsDaysMinutesAndFiles) {
    addFile(photos(), u("2024-05-07 13:45:10"), u("b.jpg"));
    addFile(photos(), u("2024-05-07 13:46:00"), u("a.jpg"));
    addFile(photos(), u("2024-05-07 13:45:20"), u("c.txt"));
    addFile(photos(), u("2023-12-31 23:59:59"), u("d.jpg"));
    FileTools::createFolders(ArchivePaths::treeFolder(photos()) + u("/lost+found/x/y"));
    FileTools::createFolders(ArchivePaths::treeFolder(photos()) + u("/2024/13/01"));
    EXPECT_EQ(ArchiveIndex::listDates(photos()), StringList({u("2023-12-31"), u("2024-05-07")}));
    addFile(photos(), u("2038-01-01 00:00:00"), u("e.jpg"));
    EXPECT_EQ(ArchiveIndex::listDates(photos()).last(), u("2024-05-07")) << "the clock was wrong";
    EXPECT_EQ(ArchiveIndex::listTimes(photos(), u("2024-05-07")),
              StringList({u("13:45"), u("13:46")}));
    ArchiveQuery query;
    query.extensions = StringList{u("JPG")};
    query.from = DateTime::parse(u("2024-05-07 13:45:10"));
    const FileEntryList files = ArchiveIndex::filesOfDay(photos(), u("2024-05-07"), query);
    ASSERT_EQ(files.size(), 2U);
    EXPECT_EQ(files[0].name, u("a.jpg"));
    EXPECT_EQ(files[1].name, u("b.jpg"));
}

TEST_F(ArchiveIndexTest, RemovesOnlyOldEmptyFolders) {
    const String day = ArchivePaths::folderPath(photos(), u("2024-05-07"));
    const auto createOld = [&](const StringList& names) {
        for (const String& name : names) FileTools::createFolders(day + name);
        for (const String& name : names) setTime(day + name, u("2024-05-07 13:45:10"));
    };
    void (*const whenRead[])() = {
        [] { ArchiveIndex::removeEmptyFolders(photos(), u("2024-05-07")); },
        [] { EXPECT_FALSE(ArchiveIndex::newestTree(ArchiveMedia::Photo)); },
    };
    for (const auto& read : whenRead) {
        for (const StringList& names :
             {StringList{u""_s}, {u"/13/45"_s, u"/13/46"_s, u"/13"_s, u"/14"_s, u""_s}}) {
            createOld(names);
            read();
            EXPECT_FALSE(FileTools::folderExists(day));
        }
        createOld({u"/13/45"_s, u"/13"_s, u""_s});
        FileTools::createFolders(day + u"/13/46"_s);
        read();
        EXPECT_FALSE(FileTools::folderExists(day + u"/13/45"_s));
        EXPECT_TRUE(FileTools::folderExists(day + u"/13/46"_s))
            << "a recording may be about to begin there";
        QDir(day).removeRecursively();
    }
}

TEST(ArchivePaths, VideosTellWhenTheyBegan) {
    const DateTime begin = DateTime::parse(u"2024-05-07 13:45:10"_s);
    EXPECT_EQ(ArchivePaths::videoName(begin), u"2024-05-07_13-45-10"_s);
    for (const String& path : {u"/a/2024-05-07_13-45-10.ogv"_s, u"/a/2024-05-07_13-45-10_2.mkv"_s})
        EXPECT_EQ(ArchivePaths::beginOfVideo(path), begin);
    for (const String& path :
         {u"/a/2024-05-07.ogv"_s, u"/a/2024-05-07_13-45.ogv"_s, u"/a/trip.ogv"_s})
        EXPECT_FALSE(ArchivePaths::beginOfVideo(path).isSet());
}

TEST(PathTemplate, Expands) {
    struct Case {
        const char *text, *expanded;
    };
    const Case cases[] = {
        {"/a/{y-m-d}/{h.i.s.n}.jpg", "/a/2024-05-07/13.05.09.000.jpg"},
        {"{Y}{M}", "202405"},
        {"{x}{}b", "x}b"},
        {"a{y", "ay"},
        {"{#0-3}", "#0-3"},
        {"plain", "plain"},
    };
    const DateTime time = DateTime::parse(u("2024-05-07 13:05:09"));
    for (const Case& c : cases)
        EXPECT_EQ(PathTemplate().expand(u(c.text), time), u(c.expanded)) << c.text;

    PathTemplate counting;
    for (const char* expanded : {"p03.jpg", "p04.jpg", "p05.jpg", "p03.jpg"})
        EXPECT_EQ(counting.expand(u("p{#3-5}.jpg"), time), u(expanded));
}

}  // namespace
}  // namespace vardex
