#include "app/start_commands.h"

#include <gtest/gtest.h>

#include <QTemporaryDir>

#include "runtime/files.h"
#include "support/wait_until.h"

namespace vardex {
namespace {

TEST(StartCommands, AreWaitedForButNotForEver) {
    const QTemporaryDir folder;
    const String file = folder.filePath(u"drive"_s);
    const auto processes = makeProcesses();
    runStartCommands(*processes, u"sleep 0.3\r\ntouch "_s + file);
    EXPECT_TRUE(FileTools::exists(file));

    FileTools::remove(file);
    runStartCommands(*processes, u"sleep 0.3\ntouch "_s + file, Milliseconds(1));
    EXPECT_FALSE(FileTools::exists(file));
    EXPECT_TRUE(waitUntil([&] { return FileTools::exists(file); })) << "it goes on";
}

}  // namespace
}  // namespace vardex
