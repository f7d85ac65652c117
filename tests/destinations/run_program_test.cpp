#include "destination_test.h"

#include <dlfcn.h>
#include <mntent.h>

#include <cstring>

#include "destinations/command_text.h"
#include "destinations/small_destinations.h"
#include "support/other_disk.h"

static std::atomic<bool> isArchiveSilent = false;

// These take the place of the system's own in this program.
extern "C" {

char* realpath(const char* path, char* resolved) noexcept {
    while (isArchiveSilent && std::strstr(path, "/archive")) usleep(1000);
    using Function = char*(const char*, char*);
    return reinterpret_cast<Function*>(dlsym(RTLD_NEXT, "realpath"))(path, resolved);
}

FILE* setmntent(const char* list, const char* mode) noexcept {
    static char emptyDrive[] = "/dev/sr0 /media/cdrom0 udf,iso9660 user,noauto 0 0\n";
    return std::strcmp(list, "/etc/fstab") == 0 ? fmemopen(emptyDrive, sizeof emptyDrive - 1, "r")
                                                : std::fopen(list, mode);
}

}  // extern "C"

namespace vardex {
namespace {

String u(const char* text) { return String::fromUtf8(text); }

class RunProgramTest : public DestinationTest {
protected:
    RunProgramTest() : registry(context) {
        FileTools::writeFile(path(u("letter.txt")), "Hello");
        FileTools::writeFile(path(u("not executable.sh")), "#!/bin/sh\n");
        for (const char* name : {"alarm", "my alarm.sh"}) {
            FileTools::writeFile(path(u(name)), "#!/bin/sh\n");
            QFile::setPermissions(path(u(name)), QFile::ReadOwner | QFile::ExeOwner);
        }
    }
    void start(const String& command) {
        DestinationSettings settings = element(DestinationKinds::runProgram);
        settings.setPath(command);
        registry.addFromSettings(settings);
    }
    DestinationRegistry registry;
};

TEST_F(RunProgramTest, TakesCommandsApart) {
    struct Case {
        String text, target;
        StringList arguments;
        bool isProgram;
    };
    const String alarm = path(u("alarm")), spaced = path(u("my alarm.sh")),
                 copied = path(u("not executable.sh")), letter = path(u("letter.txt"));
    const Case cases[] = {
        {alarm, alarm, {}, true},
        {alarm + u("  a \"b  c\" \"\" $(id);x"),
         alarm,
         {u("a"), u("b  c"), {}, u("$(id);x")},
         true},
        {u'"' + spaced + u("\" now"), spaced, {u("now")}, true},
        {u'\'' + spaced + u("' -d '{\"a\": \"it's 1\"}' '' \"{\\\"a\\\": \\\"b\\\"}\" c"),
         spaced,
         {u("-d"), u("{\"a\": \"it's 1\"}"), {}, u("{\"a\": \"b\"}"), u("c")},
         true},
        {alarm + u(" it's 'open x=' \"C:\\pics\\\" \"next\""),
         alarm,
         {u("it's"), u("open x="), u("C:\\pics\\"), u("next")},
         true},
        {alarm + u(" -c \"{ \\\"a\\\" : \\\"b\\\" }\" c"),
         alarm,
         {u("-c"), u("{ \"a\" : \"b\" }"), u("c")},
         true},
        {alarm + u(" 'tis it's"), alarm, {u("'tis"), u("it's")}, true},
        {spaced + u(" now"), spaced, {u("now")}, true},
        {copied, copied, {}, true},
        {letter, letter, {}, false},
        {u("http://127.0.0.1/?a=1"), u("http://127.0.0.1/?a=1"), {}, false},
        {u("  "), {}, {}, false},
    };
    for (const Case& c : cases) {
        const CommandText command = parseCommandText(c.text);
        EXPECT_EQ(command.target, c.target) << c.text.toStdString();
        EXPECT_EQ(command.arguments, c.arguments) << c.text.toStdString();
        EXPECT_EQ(command.isProgram, c.isProgram) << c.text.toStdString();
    }
}

TEST_F(RunProgramTest, FillsPlaceholdersAsSingleArguments) {
    start(path(u("alarm")) + u(" {picture} {time} {source} {motion} x{source} {other}"));
    AddressedFrame moving = motionFrame(Motion::Started);
    moving.sourceName = u("Yard; rm -rf \"~\"");
    moving.captureTime = DateTime::parse(u("2024-05-07 13:45:10"));
    handOver(registry, moving);
    ASSERT_TRUE(waitUntil([&] { return processes.commands().size() == 1; }));
    const Command command = processes.commands().front();
    EXPECT_EQ(command.program, path(u("alarm")));
    ASSERT_EQ(archived().size(), 1);
    EXPECT_EQ(command.arguments, StringList({ArchivePaths::root() + u'/' + archived().front(),
                                             u("2024-05-07 13:45:10"), moving.sourceName, u("0"),
                                             u("x{source}"), u("{other}")}));
}

TEST_F(RunProgramTest, HearsHowLongAMotionLastsAlsoWhenTheClockWasSetBack) {
    start(path(u("alarm")) + u(" {motion}"));
    AddressedFrame later = motionFrame(Motion::Continuing, u("2199-05-07 13:45:10"));
    later.motion.tick = later.tickCount - 1500;
    handOver(registry, later);
    ASSERT_TRUE(waitUntil([&] { return processes.commands().size() == 1; }));
    EXPECT_EQ(processes.commands()[0].arguments, StringList(u("1500")));
}

TEST_F(RunProgramTest, GetsNoOlderPictureInThePlaceOfTheFrames) {
    start(path(u("alarm")) + u(" {picture}"));
    handOver(registry, frame());
    ASSERT_TRUE(waitUntil([&] { return processes.commands().size() == 1; }));
    DestinationSettings settings = element(DestinationKinds::runProgram);
    settings.setPath(path(u("alarm")) + u(" {picture}"));
    settings.setNoArchive(true);
    registry.find(kId)->setSettings(settings, false);
    ASSERT_TRUE(waitUntil([&] {
        handOver(registry, frame());
        return processes.commands().size() == 2;
    }));
    EXPECT_EQ(processes.commands().back().arguments, StringList(String()));
}

TEST_F(RunProgramTest, GetsThePictureOfADiskThatHasToWakeUp) {
    start(path(u("alarm")) + u(" {picture}"));
    {
        const OtherDisk disk(OtherDisk::Kind::Silent);
        handOver(registry, frame());
        EXPECT_FALSE(waitUntil([&] { return !processes.commands().empty(); }, Milliseconds(500)));
    }
    ASSERT_TRUE(waitUntil([&] { return !processes.commands().empty(); }));
    EXPECT_TRUE(FileTools::exists(processes.commands()[0].arguments[0]));
}

TEST_F(RunProgramTest, WaitsForNoPictureOfADiskThatIsMissing) {
    ArchivePaths::setRoot(missingDisk() + u("/archive"));
    start(path(u("alarm")) + u(" {picture}"));
    const std::int64_t begin = tickMs();
    for (const std::size_t alarms : {1, 2, 3}) {
        handOver(registry, frame(static_cast<std::int64_t>(alarms) * 1000));
        ASSERT_TRUE(waitUntil([&] { return processes.commands().size() == alarms; }));
    }
    EXPECT_LT(tickMs() - begin, 5000 * kSlowness) << "it would wait for 10 s";
    ArchivePaths::setRoot(path(u("chosen")));
    EXPECT_TRUE(waitUntil([] { return archived().size() == 3; })) << "nothing is lost";
}

TEST_F(RunProgramTest, AnAlarmWaitsForNoDiskThatHangs) {
    start(path(u("alarm")));
    isArchiveSilent = true;
    {
        const OtherDisk disk(OtherDisk::Kind::Silent);
        handOver(registry, frame());
        EXPECT_TRUE(waitUntil([&] { return !processes.commands().empty(); }, Milliseconds(5000)));
    }
    isArchiveSilent = false;
}

/// A window that somebody has to close.
struct OpenWindow : FakeProcesses {
    bool launch(const Command& command, Wait wait, const StopToken& stop) override {
        FakeProcesses::launch(command, wait, stop);
        while (isOpen && pause(stop, Milliseconds(5))) {
        }
        return true;
    }
    std::atomic<bool> isOpen{true};
};

TEST_F(RunProgramTest, AProgramThatStaysOpenCostsNoPictureAndIsToldOnce) {
    OpenWindow window;
    context.processes = &window;
    context.sendTimes.usualRun = Milliseconds(100);
    DestinationRegistry others(context);
    DestinationSettings settings = element(DestinationKinds::runProgram);
    settings.setPath(path(u("alarm")));
    others.addFromSettings(settings);
    for (int i = 1; i <= 4; ++i) {
        handOver(others, frame(i * 1000));
        ASSERT_TRUE(waitUntil([&] { return archived().size() == i; }));
        pause({}, Milliseconds(60));
    }
    EXPECT_EQ(window.commands().size(), 1U);
    EXPECT_EQ(told().size(), 1);
    const String stillRuns = path(u("alarm")) + u(" is still running");
    EXPECT_TRUE(told().value(0).contains(stillRuns));
    EXPECT_EQ(FileTools::readFile(Paths::inData(u("vardex.log"))).count(toByteString(stillRuns)),
              1);
    window.isOpen = false;
    EXPECT_TRUE(waitUntil([&] { return window.commands().size() == 2; }));
    EXPECT_TRUE(waitUntil([] { return told().isEmpty(); })) << "it has not failed";
}

TEST_F(RunProgramTest, AScriptThatStillRunsIsToldOfTheMotionsEndAfterwards) {
    OpenWindow script;
    context.processes = &script;
    DestinationRegistry others(context);
    DestinationSettings settings = element(DestinationKinds::runProgram);
    settings.setPath(path(u("alarm")) + u(" {motion}"));
    settings.setInterval(10'000);
    others.addFromSettings(settings);
    handOver(others, motionFrame(Motion::Started, {}, 1000));
    ASSERT_TRUE(waitUntil([&] { return script.commands().size() == 1; }));
    handOver(others, motionFrame(Motion::Ended, {}, 1500));
    ASSERT_TRUE(waitUntil([&] { return archived().size() == 2; }));
    script.isOpen = false;
    ASSERT_TRUE(waitUntil([&] { return script.commands().size() == 2; }));
    EXPECT_EQ(script.commands()[1].arguments, StringList(u("end")));
}

TEST_F(RunProgramTest, HearsOfAnEndOnlyOnceAfterEachStart) {
    DestinationSettings settings = element(DestinationKinds::runProgram);
    settings.setPath(path(u("alarm")) + u(" {motion}"));
    settings.setInterval(10'000);
    registry.addFromSettings(settings);
    const struct {
        Motion motion;
        std::int64_t tick;
        const char* told;  ///< null: the program is not started
    } frames[] = {
        {Motion::Started, 1000, "0"},     {Motion::Ended, 4000, "end"},
        {Motion::Ended, 4500, nullptr},  // of another zone
        {Motion::Started, 6000, nullptr}, {Motion::Ended, 8000, nullptr},
        {Motion::Ended, 12'000, nullptr}, {Motion::Started, 12'500, "0"},
        {Motion::Ended, 12'700, "end"},
    };
    StringList told;
    for (const auto& [motion, tick, words] : frames) {
        SCOPED_TRACE(tick);
        if (words) told += u(words);
        const std::size_t before = processes.commands().size();
        handOver(registry, motionFrame(motion, {}, tick));
        EXPECT_EQ(waitUntil([&] { return processes.commands().size() > before; },
                            Milliseconds(words ? 60'000 : 200)),
                  words != nullptr);
    }
    StringList arguments;
    for (const Command& command : processes.commands()) arguments += command.arguments;
    EXPECT_EQ(arguments, told);
}

TEST_F(RunProgramTest, HearsOfTheEndWhenDetectionIsTurnedOff) {
    start(path(u("alarm")) + u(" {motion} {source}"));
    std::vector<StringList> told;
    std::int64_t tick = 0;
    for (const Motion motion : {Motion::Absent, Motion::Started, Motion::Started}) {
        const bool moves = motion == Motion::Started;
        handOver(registry, motionFrame(motion, {}, tick += 20'000));
        told.push_back({moves ? u("0") : u("none"), u("Yard")});
        ASSERT_TRUE(waitUntil([&] { return processes.commands().size() == told.size(); }));
        registry.stopped({kId});
        registry.stopped({kId});  // the source, too, is turned off
        if (moves) told.push_back({u("end"), u("Yard")});
        ASSERT_TRUE(waitUntil([&] { return processes.commands().size() == told.size(); }));
    }
    std::vector<StringList> arguments;
    for (const Command& command : processes.commands()) arguments.push_back(command.arguments);
    EXPECT_EQ(arguments, told);
}

TEST_F(RunProgramTest, HearsOfTheEndWhenTheCameraFallsSilent) {
    context.sendTimes.untilEnd = Milliseconds(1000);
    DestinationRegistry others(context);
    DestinationSettings settings = element(DestinationKinds::runProgram);
    settings.setPath(path(u("alarm")) + u(" {motion} silent"));
    others.addFromSettings(settings);
    settings.setId(kId + 1);
    settings.setPath(path(u("alarm")) + u(" {motion}"));
    settings.setMotionEndFrame(false);
    others.addFromSettings(settings);
    // First, the camera only stutters.
    std::int64_t last = 0;
    for (const std::int64_t tick : {1000, 1100, 1200}) {
        const AddressedFrame moving = motionFrame(Motion::Started, {}, tick);
        last = tickMs();
        others.deliver({{kId, moving.motion}, {kId + 1, moving.motion}}, moving);
        pause({}, Milliseconds(400));
    }
    ASSERT_TRUE(waitUntil([&] { return processes.commands().size() == 3; }));
    EXPECT_GE(tickMs() - last, 1000);
    EXPECT_EQ(processes.commands()[2].arguments, StringList({u("end"), u("silent")}));

    // A camera that gives a picture each second is not silent before the next one.
    AddressedFrame slow = motionFrame(Motion::Started, {}, 9000);
    slow.framesPerSecond = 1;
    last = tickMs();
    others.deliver({{kId, slow.motion}}, slow);
    ASSERT_TRUE(waitUntil([&] { return processes.commands().size() == 5; }));
    EXPECT_GE(tickMs() - last, 2000);
}

TEST_F(RunProgramTest, StartsOnceASecondForPicturesThatComeOnceASecond) {
    start(path(u("alarm")));
    qsizetype pictures = 0;
    const struct {
        int tick, lateMs;
        std::size_t starts;
    } cases[] = {{1020, 0, 1}, {1300, 0, 1},    {2000, 0, 2},
                 {3020, 0, 3}, {7900, 1900, 4}, {8000, 0, 5}};
    for (const auto& [tick, lateMs, starts] : cases) {
        AddressedFrame next = frame(tick);
        next.lateMs = lateMs;
        handOver(registry, next);
        EXPECT_TRUE(waitUntil([&] { return archived().size() == pictures + 1; }));
        ++pictures;
        EXPECT_TRUE(waitUntil([&] { return processes.commands().size() == starts; })) << tick;
    }
}

TEST_F(RunProgramTest, OpensADocument) {
    start(path(u("letter.txt")));
    handOver(registry, frame());
    EXPECT_TRUE(
        waitUntil([&] { return processes.documents() == StringList(path(u("letter.txt"))); }));
}

TEST_F(RunProgramTest, TellsOnceThatAProgramIsMissing) {
    context.processes = makeProcesses().release();
    const std::unique_ptr<Processes> owner(context.processes);
    DestinationRegistry others(context);
    DestinationSettings settings = element(DestinationKinds::runProgram);
    settings.setPath(path(u("gone")) + u(" now"));
    others.addFromSettings(settings);
    handOver(others, frame());
    ASSERT_TRUE(waitUntil([] { return !told().isEmpty(); }));
    EXPECT_TRUE(told()[0].contains(path(u("gone"))));
}

TEST_F(RunProgramTest, SendsNetworkMessagesOnlyToNames) {
    EXPECT_FALSE(NetMessageDestination::send(processes, u("-Lserver"), u("x")));
    EXPECT_FALSE(NetMessageDestination::send(processes, u(" \n"), u("x")));
    EXPECT_TRUE(NetMessageDestination::send(processes, u("desk\n"), u("Motion\nin the yard")));
    ASSERT_EQ(processes.commands().size(), 1U);
    EXPECT_EQ(processes.commands()[0].arguments, StringList({u("-M"), u("desk")}));
    EXPECT_EQ(processes.commands()[0].input, "Motion in the yard");
}

}  // namespace
}  // namespace vardex
