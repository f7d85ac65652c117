#include "app/start_commands.h"

#include <gtest/gtest.h>

#include <QCoreApplication>
#include <QTemporaryDir>
#include <QTimer>

#include "runtime/files.h"
#include "support/wait_until.h"

namespace vardex {
namespace {

TEST(StartCommands, AreWaitedForButNotForEver) {
    const QTemporaryDir folder;
    const String file = folder.filePath(u"drive"_s);
    const auto processes = makeProcesses();
    EXPECT_TRUE(runStartCommands(*processes, u"sleep 0.3\r\ntouch "_s + file));
    EXPECT_TRUE(FileTools::exists(file));

    FileTools::remove(file);
    EXPECT_TRUE(runStartCommands(*processes, u"sleep 0.3\ntouch "_s + file, Milliseconds(1)));
    EXPECT_FALSE(FileTools::exists(file));
    EXPECT_TRUE(waitUntil([&] { return FileTools::exists(file); })) << "it goes on";
}

TEST(StartCommands, HoldUpNoLogOut) {
    const std::int64_t begin = tickMs();
    QTimer::singleShot(0, qApp, [] { QCoreApplication::exit(0); });
    EXPECT_FALSE(runStartCommands(*makeProcesses(), u"sleep 9"_s));
    EXPECT_LT(tickMs() - begin, 8000);
}

}  // namespace
}  // namespace vardex
