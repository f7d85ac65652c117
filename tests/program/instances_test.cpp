#include <gtest/gtest.h>

#include <QDirIterator>

#include "app/command_line.h"
#include "app/instance_guard.h"
#include "app/settings_file.h"
#include "archive/archive_paths.h"
#include "platform/instance_link.h"
#include "program/running_program.h"
#include "runtime/files.h"
#include "runtime/paths.h"
#include "support/loopback_camera.h"
#include "support/wait_until.h"

namespace vardex {
namespace {

/// A camera whose picture is stored four times a second, and an instance link into the program's
/// world.
class TwoInstances : public testing::Test {
protected:
    void SetUp() override {
        const String document =
            u"<Vardex><Model><Source id='1' name='Door' type='network' on='T' address='%1'"
            u" captureInterval='100'><Processor id='2' type='interval' on='T'>"
            u"<Action id='3' type='picture' name='All' on='T' interval='250'/>"
            u"</Processor></Source></Model><Interface autorun='T' language='English'/></Vardex>"_s
                .arg(camera_.streamUrl());
        const String data = RunningProgram::dataFolder(world_);
        FileTools::writeFile(data + u'/' + FileNames::defaultSettings, toByteString(document));
        qputenv("XDG_RUNTIME_DIR", world_.path().toUtf8());
        Paths::setData(data);
        link_ = makeInstanceLink();
    }
    void TearDown() override {
        Paths::setData(previous_);
        qunsetenv("XDG_RUNTIME_DIR");
    }

    int photos() const {
        int count = 0;
        QDirIterator all(Paths::inData(FileNames::archive), {u"*.jpg"_s}, QDir::Files,
                         QDirIterator::Subdirectories);
        for (; all.hasNext(); all.next()) ++count;
        return count;
    }
    bool stores() {
        const int before = photos();
        return waitUntil([&] { return photos() >= before + 3; });
    }

    const String previous_ = Paths::data();
    const QTemporaryDir world_;
    LoopbackCamera camera_;
    std::unique_ptr<InstanceLink> link_;
};

TEST_F(TwoInstances, TheServiceRestsWhileTheUserWorksAndGoesOnBehindThem) {
    RunningProgram service(world_, {CommandLine::service});
    ASSERT_TRUE(waitUntil([&] { return link_->exists(Instances::worker); }));
    EXPECT_TRUE(stores());

    for (const bool orderly : {true, false}) {
        RunningProgram program(world_);
        ASSERT_TRUE(waitUntil([&] { return link_->exists(Instances::window); }));
        EXPECT_TRUE(stores());
        EXPECT_TRUE(service.isRunning());
        if (orderly)
            EXPECT_GE(program.terminate().count(), 0);
        else
            program.kill();
        EXPECT_FALSE(link_->exists(Instances::window));
        EXPECT_TRUE(stores()) << "the service goes on";
    }

    EXPECT_TRUE(link_->signal(Instances::signalServiceQuit));
    EXPECT_EQ(0, service.waitForEnd(std::chrono::seconds(10)));
    EXPECT_FALSE(link_->exists(Instances::worker));
}

}  // namespace
}  // namespace vardex
