#include "runtime/missing_disk.h"

#include <gtest/gtest.h>

#include <QFile>
#include <QTemporaryDir>

#include "runtime/files.h"
#include "runtime/paths.h"
#include "support/missing_disk.h"

namespace vardex {
namespace {

TEST(MissingDisk, IsOneThatTheSystemExpectsButHasNotMounted) {
    const QTemporaryDir root;
    const auto path = [&](const String& name) { return root.filePath(name); };
    for (const String& folder : {u"disk"_s, u"my disk"_s, u"late"_s, u"var/nas"_s})
        FileTools::createFolders(path(folder));
    QFile::link(path(u"var"_s), path(u"mnt"_s));  // as /mnt is on some systems
    QFile::link(path(u"late"_s), path(u"shortcut"_s));
    QFile::link(path(u"late/archive"_s), path(u"nowhere"_s));

    const String expected = path(u"fstab"_s), mounted = path(u"mounts"_s);
    const auto line = [&](const String& folder) {
        return toByteString(u"UUID=1 "_s + path(folder).replace(u' ', u"\\040"_s) +
                            u" ext4 defaults 0 2\n"_s);
    };
    FileTools::writeFile(expected, "UUID=1 / ext4 defaults 0 1\nUUID=2 none swap sw 0 0\n" +
                                       line(u"disk/"_s) + line(u"my disk"_s) + line(u"late"_s) +
                                       line(u"mnt/nas"_s) + line(u"gone"_s));
    FileTools::writeFile(mounted, "/dev/sda1 / ext4 rw 0 0\n" + line(u"disk"_s) +
                                      line(u"my disk"_s) + line(u"var/nas"_s));
    const struct {
        String path;
        bool isMissing;
    } cases[] = {
        {u"disk"_s, false},
        {u"disk/new/archive"_s, false},
        {u"my disk/archive"_s, false},
        {u"mnt/nas/archive"_s, false},
        {u"var/nas"_s, false},
        {u"elsewhere/archive"_s, false},
        {u"late"_s, true},
        {u"late/"_s, true},
        {u"late/new/archive"_s, true},
        {u"later/archive"_s, false},
        {u"shortcut"_s, true},
        {u"shortcut/archive"_s, true},
        {u"nowhere"_s, true},
        {u"gone/archive"_s, true},
    };
    for (const auto& [name, isMissing] : cases)
        EXPECT_EQ(isDiskMissing(path(name), expected, mounted), isMissing) << name.toStdString();
}

TEST(MissingDisk, IsNoFolderThatTheUserMayWriteToUnlessItIsInFstab) {
    const QTemporaryDir root;
    const String expected = root.filePath(u"fstab"_s), mounted = root.filePath(u"mounts"_s),
                 disk = missingDisk(), place = PathTools::parentFolder(disk);
    const auto isOwn = [](const String& folder) { return folder.endsWith(u"/own"_s); };
    const struct {
        const char* what;
        String path, expected, mounted;
        bool isMissing;
    } cases[] = {
        {"it was pulled out", disk + u"/archive"_s, {}, {}, true},
        {"it is there", disk + u"/archive"_s, {}, disk, false},
        {"an ordinary folder", place + u"/own"_s, {}, {}, false},
        {"in one that root has made", place + u"/films/own/motion/1.jpg"_s, {}, {}, false},
        {"a disk mounted at that place", place + u"/archive"_s, {}, place, false},
        {"in fstab, but not mounted", place + u"/own/archive"_s, place + u"/own"_s, {}, true},
        {"a disk at that place, in fstab, but not mounted", place + u"/own"_s, place, {}, true},
    };
    const auto list = [](const String& folder) {
        return folder.isEmpty() ? ByteString() : toByteString(u"a %1 ext4 rw 0 0"_s.arg(folder));
    };
    for (const auto& each : cases) {
        FileTools::writeFile(expected, list(each.expected));
        FileTools::writeFile(mounted, list(each.mounted));
        EXPECT_EQ(isDiskMissing(each.path, expected, mounted, isOwn), each.isMissing) << each.what;
    }
}

}  // namespace
}  // namespace vardex
