#include <fcntl.h>
#include <gtest/gtest.h>
#include <unistd.h>

#include <QTemporaryDir>

#include "platform/process_rules.h"
#include "runtime/files.h"
#include "support/wait_until.h"

namespace vardex {
namespace {

String script(const QTemporaryDir& folder, const String& name, const ByteString& text) {
    const String path = folder.filePath(name);
    FileTools::writeFile(path, "#!/bin/sh\n" + text);
    QFile::setPermissions(path, QFile::ReadOwner | QFile::WriteOwner | QFile::ExeOwner);
    return path;
}

TEST(Processes, AProgramGetsItsArgumentsAsTheyAreItsFolderItsInputAndNothingElse) {
    const QTemporaryDir folder;
    const int leaked = open("/dev/zero", O_RDONLY);  // without close-on-exec, as a library might
    script(folder, u"show me"_s,
           "printf '%s|' \"$@\" > out; pwd >> out; cat >> out; ls /proc/self/fd | wc -l >> out\n");
    const auto processes = makeProcesses();
    Command command{u"show me"_s, {u"a b"_s, u"$HOME;\"'"_s, {}}, folder.path(), "first\n"};
    EXPECT_TRUE(processes->launch(command, Processes::Wait::Yes));
    EXPECT_EQ("a b|$HOME;\"'||" + folder.path().toUtf8() + "\nfirst\n4\n",
              FileTools::readFile(folder.filePath(u"out"_s)));
    close(leaked);
}

TEST(Processes, AScriptThatDoesNotNameItsShellGetsOne) {
    const QTemporaryDir folder;
    const String path = folder.filePath(u"alarm"_s);
    FileTools::writeFile(path, "printf '%s|' \"$@\" > \"$0.out\"\n");
    QFile::setPermissions(path, QFile::ReadOwner | QFile::WriteOwner | QFile::ExeOwner);
    EXPECT_TRUE(
        makeProcesses()->launch({path, {u"a b"_s, u"$(id)"_s}, {}, {}}, Processes::Wait::Yes));
    EXPECT_EQ("a b|$(id)|", FileTools::readFile(path + u".out"_s));
}

TEST(Processes, TellsWhetherAProgramStartedAndHowItEnded) {
    const auto processes = makeProcesses();
    const auto run = [&](const char* program, Processes::Wait wait, const StopToken& stop = {}) {
        const StringList words = QString::fromLatin1(program).split(u' ');
        return processes->launch({words[0], words.mid(1), {}, {}}, wait, stop);
    };
    EXPECT_TRUE(run("true", Processes::Wait::Yes));
    EXPECT_FALSE(run("false", Processes::Wait::Yes));
    EXPECT_TRUE(run("false", Processes::Wait::No));
    EXPECT_FALSE(run("/no/such/program", Processes::Wait::No));
    EXPECT_FALSE(processes->launch({}, Processes::Wait::No));

    std::stop_source stop;
    stop.request_stop();
    const std::int64_t start = tickMs();
    EXPECT_FALSE(run("sleep 5", Processes::Wait::Yes, stop.get_token()));
    EXPECT_LT(tickMs() - start, 2000);
}

TEST(Processes, FindsAndEndsWhatRuns) {
    const QTemporaryDir folder;
    const String program = folder.filePath(u"a (b) c"_s);
    ASSERT_TRUE(QFile::copy(u"/bin/sleep"_s, program));
    const auto processes = makeProcesses();
    ASSERT_TRUE(processes->launch({program, {u"60"_s}, {}, {}}, Processes::Wait::No));
    FileTools::remove(program);  // as an update does

    const auto find = [&] {
        return processesToEnd(processes->list(), program, Descendants::Keep, getpid());
    };
    ASSERT_TRUE(waitUntil([&] { return find().size() == 1; }));
    const int pid = find().front();
    for (const ProcessEntry& entry : processes->list())
        if (entry.pid == pid) {
            EXPECT_EQ(getpid(), entry.parentPid);
            EXPECT_EQ(StringList{u"60"_s}, entry.arguments);
        }
    EXPECT_FALSE(processes->kill(getpid()));
    EXPECT_TRUE(processes->kill(pid));
    EXPECT_TRUE(waitUntil([&] { return find().empty(); }));
}

TEST(Processes, EndsDescendantsFirstAndNeverItself) {
    const auto entry = [](int pid, int parent, const char* program) {
        return ProcessEntry{pid, parent, QString::fromLatin1(program), {}};
    };
    const std::vector<ProcessEntry> all{entry(10, 1, "/a/vardex"), entry(11, 10, "/bin/sh"),
                                        entry(12, 11, "/bin/cat"), entry(13, 1, "/b/vardex"),
                                        entry(14, 12, "/a/vardex")};
    const auto end = [&](const char* program, Descendants descendants, int own) {
        return processesToEnd(all, QString::fromLatin1(program), descendants, own);
    };
    using Pids = std::vector<int>;
    EXPECT_EQ((Pids{10, 14}), end("/a/vardex", Descendants::Keep, 1));
    EXPECT_EQ((Pids{14, 12, 11, 10}), end("/a/vardex", Descendants::End, 1));
    EXPECT_EQ((Pids{10, 13}), end("vardex", Descendants::Keep, 14));
    EXPECT_EQ(Pids{}, end("", Descendants::End, 1));
}

TEST(Processes, SayWhetherADocumentWasOpened) {
    const QTemporaryDir folder;
    const String opener = folder.filePath(u"xdg-open"_s);
    const ByteString path = qgetenv("PATH");
    qputenv("PATH", toByteString(folder.path() + u':') + path);
    const auto opensWith = [&](const char* script, const String& target) {
        FileTools::writeFile(opener, ByteString("#!/bin/sh\n") + script);
        QFile::setPermissions(opener, QFile::ReadOwner | QFile::ExeOwner);
        return makeProcesses()->openDocument(target, std::chrono::minutes(1));
    };
    EXPECT_TRUE(opensWith("exit 0", folder.path()));
    EXPECT_FALSE(opensWith("exit 3", folder.path()));
    EXPECT_FALSE(opensWith("exit 0", folder.filePath(u"missing.html"_s)));
    EXPECT_TRUE(opensWith("exit 0", u"http://127.0.0.1/"_s));
    qputenv("PATH", path);
}

}  // namespace
}  // namespace vardex
