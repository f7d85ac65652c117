#include "platform/removable_disks.h"

#include <gtest/gtest.h>

#include <QTemporaryDir>

#include "runtime/files.h"

namespace vardex {
namespace {

TEST(RemovableDisks, AreWhatTheDesktopHasMounted) {
    const QTemporaryDir folder;
    const String table = folder.filePath(u"mounts"_s);
    FileTools::writeFile(table,
                         "proc /proc proc rw 0 0\n"
                         "/dev/sda1 / ext4 rw 0 0\n"
                         "/dev/sdb1 /media/anna/MY\\040STICK vfat rw 0 0\n"
                         "nas:/videos /mnt/nas nfs rw 0 0\n"
                         "/dev/sdc1 /run/media/anna/Карта exfat rw 0 0\n");
    EXPECT_EQ(removableDisks(table),
              (StringList{u"/media/anna/MY STICK"_s, u"/run/media/anna/Карта"_s}));
    EXPECT_EQ(removableDisks(folder.filePath(u"nothing"_s)), StringList());
}

}  // namespace
}  // namespace vardex
