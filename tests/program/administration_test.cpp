#include <gtest/gtest.h>

#include <QDirIterator>

#include "app/settings_document.h"
#include "program/document_commands.h"
#include "program/installed_program.h"
#include "runtime/files.h"
#include "runtime/paths.h"
#include "support/loopback_camera.h"

namespace vardex {
namespace {

/// Runs the unit's commands like the service manager, until both cameras have been recorded. Of a
/// restart, it only writes down the version.
const ByteString kServiceManager = R"script(#!/bin/sh
unit=$HOME/.config/systemd/user/vardex.service
case $2 in
    show-environment | daemon-reload) exit 0 ;;
    restart) exec $HOME/.local/bin/vardex --version >>$HOME/.local/share/vardex/restarts ;;
esac
test -f "$unit" || exit 1
test "$2" = start || exit 0
recorded=$HOME/.local/share/vardex/archive/motion
rm -rf $recorded
eval "set -- $(sed -n 's/^ExecStart=//p' "$unit")"
sh -c 'export SYSTEMD_EXEC_PID=$$; exec "$@"' sh "$@" &
until test -e $recorded/Yard -a -e $recorded/Door; do sleep 0.1; done
kill $!
wait $!
)script";

TEST(Administration, WhatTheDocumentSaysInstallsMovesUpdatesAndRemovesTheProgram) {
    const Reader reader;
    reader.putTool(u"systemctl"_s, kServiceManager);
    reader.putTool(u"loginctl"_s, "#!/bin/sh\n");

    const LoopbackCamera yard({.user = u"admin"_s, .password = u"SECRET"_s}), door;
    String commands = documentCommands(u"administration.md"_s);
    const std::pair<String, const LoopbackCamera&> cameras[] = {{u"192.0.2.10/video"_s, yard},
                                                                {u"192.0.2.11/video"_s, door}};
    for (const auto& [address, camera] : cameras) {
        ASSERT_TRUE(commands.contains(address));
        commands.replace(address, textAfter(camera.streamUrl(), u"://"_s));
    }
    // The new version is a different program in the same folder.
    const String keep = u"mv vardex.tar.gz vardex-old.tar.gz\n"_s;
    ASSERT_TRUE(commands.contains(keep));
    commands.replace(keep, keep + u"mkdir new && tar -xzf vardex-old.tar.gz -C new\n"
                                  u"cp " VARDEX_EARLIER u" new/lib/vardex/*/vardex\n"
                                  u"tar -czf vardex.tar.gz -C new bin lib\n"_s);
    EXPECT_EQ("", reader.follow(commands).toStdString());
    EXPECT_EQ(outputOf(String::fromUtf8(VARDEX_EARLIER), {u"--version"_s}) +
                  outputOf(String::fromUtf8(VARDEX_PROGRAM), {u"--version"_s}),
              FileTools::readFile(reader.data() + u"/restarts"_s));

    QDirIterator left(reader.home(), QDir::Files | QDir::System | QDir::Hidden,
                      QDirIterator::Subdirectories);
    while (left.hasNext()) {
        const String file = left.next();
        const bool isOfSystem = file.startsWith(reader.home() + u"/.cache/fontconfig/"_s);
        EXPECT_TRUE(isOfSystem || file.startsWith(reader.data())) << file.toStdString();
    }
    Paths::setData(reader.data());
    SettingsDocument settings;
    EXPECT_EQ(int(SettingsOrigin::File), int(settings.load()));
    StringList names;
    for (const SourceSettings& source : settings.sources()) names.append(source.name());
    EXPECT_EQ((StringList{u"Yard"_s, u"Door"_s}), names);
}

}  // namespace
}  // namespace vardex
