#include <gtest/gtest.h>

#include <QDir>

#include "app/settings_file.h"
#include "program/running_program.h"
#include "runtime/files.h"
#include "support/wait_until.h"

namespace vardex {
namespace {

/// In a world where the system expects a disk at the data folder, and mounts it if "plugged" is
/// there.
const ByteString kWorld = R"(#!/bin/sh
cd "$HOME"
echo "UUID=1 $HOME/data ext4 nofail 0 2" >fstab
exec unshare -rm sh -c '
mount --bind fstab /etc/fstab
if [ -e plugged ]; then mount --bind disk data; fi
exec )" VARDEX_PROGRAM R"( "$@"' sh "$@"
)";

/// The disk with the data folder is mounted after the program has started.
TEST(LateDisk, NoNewSettingsBeginBelowIt) {
    const QTemporaryDir world;
    const String script = world.filePath(u"start"_s), plugged = world.filePath(u"plugged"_s),
                 settings = world.filePath(u"disk/"_s + FileNames::settings);
    FileTools::writeFile(script, kWorld);
    QFile::setPermissions(script, QFile::ReadOwner | QFile::ExeOwner);
    FileTools::writeFile(plugged, {});
    for (const String& folder : {u"disk"_s, u"data"_s})
        FileTools::createFolders(world.filePath(folder));
    using Display = RunningProgram::Display;
    {
        RunningProgram program(world, {}, Display::None, script);
        ASSERT_TRUE(waitUntil([&] { return FileTools::exists(settings); }));
        EXPECT_GE(program.terminate().count(), 0);
    }
    const ByteString before = FileTools::readFile(settings);
    FileTools::remove(plugged);
    RunningProgram program(world, {}, Display::None, script);
    EXPECT_EQ(program.waitForEnd(std::chrono::minutes(1)), 1) << "the service manager tries again";
    EXPECT_TRUE(QDir(world.filePath(u"data"_s)).isEmpty());
    EXPECT_EQ(FileTools::readFile(settings), before);
}

}  // namespace
}  // namespace vardex
