#include "runtime/missing_disk.h"

#include <gtest/gtest.h>

#include <QFile>
#include <QTemporaryDir>

#include "runtime/files.h"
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
    EXPECT_TRUE(isDiskMissing(missingDisk() + u"/archive"_s, expected, mounted))
        << "it was pulled out";
}

}  // namespace
}  // namespace vardex
