#include "platform/linux/systemd_control.h"

#include <gtest/gtest.h>

#include <QStandardPaths>
#include <QTemporaryDir>

#include "platform/processes.h"
#include "runtime/files.h"

namespace vardex {
namespace {

const UnitSpec kUnit{QStringLiteral("vardex"),
                     QStringLiteral("Vardex 100%"),
                     QStringLiteral("/opt/my $tools/50%/vardex"),
                     {QStringLiteral("--service"), QStringLiteral("--data-dir=/home/a \"b\"/$x")}};

TEST(SystemdControl, AnyPathSurvivesTheUnitFile) {
    const String text = unitText(kUnit);
    EXPECT_TRUE(
        text.contains(QStringLiteral("\nExecStart=\"/opt/my $tools/50%%/vardex\" \"--service\" "
                                     "\"--data-dir=/home/a \\\"b\\\"/$$x\"\n")))
        << text.toStdString();
    EXPECT_TRUE(text.contains(QStringLiteral("\nDescription=Vardex 100%%\n")));
    EXPECT_TRUE(text.contains(QStringLiteral("\nRestart=on-failure\n")));

    const String verifier = QStandardPaths::findExecutable(QStringLiteral("systemd-analyze"));
    if (verifier.isEmpty()) return;
    const QTemporaryDir folder;
    const String program = folder.filePath(QStringLiteral("a $b 5%/vardex"));
    ASSERT_TRUE(FileTools::writeFile(program, "#!/bin/sh\n"));
    QFile::setPermissions(program, QFile::ReadOwner | QFile::ExeOwner);
    UnitSpec unit = kUnit;
    unit.program = program;
    const String file = folder.filePath(QStringLiteral("vardex.service"));
    FileTools::writeFile(file, toByteString(unitText(unit)));
    EXPECT_TRUE(makeProcesses()->launch({verifier,
                                         {QStringLiteral("verify"), QStringLiteral("--man=no"),
                                          QStringLiteral("--recursive-errors=no"), file},
                                         {},
                                         {}},
                                        Processes::Wait::Yes))
        << "systemd itself finds the program";
}

/// A service manager that notes what it is asked and knows whether the service runs.
struct FakeManager {
    StringList asked;
    bool present = true, active = false;

    bool operator()(const StringList& command) {
        asked.append(command.join(u' '));
        if (!present) return false;
        if (command.contains(QStringLiteral("start"))) active = true;
        if (command.contains(QStringLiteral("stop"))) active = false;
        return !command.contains(QStringLiteral("is-active")) || active;
    }
};

TEST(SystemdControl, InstallsStartsAndRemovesTheUsersOwnService) {
    const QTemporaryDir folder;
    qputenv("XDG_RUNTIME_DIR", folder.path().toUtf8());
    FakeManager manager;
    SystemdControl control(folder.filePath(QStringLiteral("units")), std::ref(manager));
    const String name = kUnit.name;

    EXPECT_FALSE(control.start(name, {})) << "not installed yet";
    EXPECT_TRUE(control.install(kUnit));
    EXPECT_TRUE(control.installed(name));
    EXPECT_EQ((StringList{QStringLiteral("systemctl --user show-environment"),
                          QStringLiteral("systemctl --user daemon-reload"),
                          QStringLiteral("systemctl --user enable vardex.service")}),
              manager.asked);

    const String argument = QStringLiteral("--show \"x\"\n");
    EXPECT_TRUE(control.start(name, argument));
    EXPECT_EQ(argument, control.startArgument(name));
    EXPECT_EQ(String(), control.startArgument(name)) << "for one start only";
    EXPECT_FALSE(control.start(name, argument)) << "it runs";
    EXPECT_EQ(String(), control.startArgument(name));

    EXPECT_TRUE(control.stop(name));
    manager.asked.clear();
    EXPECT_TRUE(control.remove(name));
    EXPECT_FALSE(control.installed(name));
    EXPECT_EQ((StringList{QStringLiteral("systemctl --user disable vardex.service"),
                          QStringLiteral("systemctl --user daemon-reload")}),
              manager.asked);
    qunsetenv("XDG_RUNTIME_DIR");
}

TEST(SystemdControl, WithoutAManagerNothingSucceedsAndNothingIsLeftBehind) {
    const QTemporaryDir folder;
    FakeManager manager{{}, false, false};
    SystemdControl control(folder.path(), std::ref(manager));
    EXPECT_FALSE(control.isAvailable());
    EXPECT_FALSE(control.install(kUnit));
    EXPECT_FALSE(control.installed(kUnit.name));
    EXPECT_FALSE(control.enableLingering());
}

}  // namespace
}  // namespace vardex
