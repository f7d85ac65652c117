#include "program/running_program.h"

#include <gtest/gtest.h>
#include <signal.h>

#include "runtime/files.h"
#include "runtime/paths.h"

namespace vardex {

String RunningProgram::dataFolder(const QTemporaryDir& world) { return world.filePath(u"data"_s); }

RunningProgram::RunningProgram(const QTemporaryDir& world, const StringList& arguments,
                               Display display, const String& program)
    : world_(world.path()) {
    QProcessEnvironment environment = QProcessEnvironment::systemEnvironment();
    for (const auto* name :
         {"DISPLAY", "WAYLAND_DISPLAY", "QT_QPA_PLATFORM", "DBUS_SESSION_BUS_ADDRESS"})
        environment.remove(QString::fromLatin1(name));
    if (display == Display::Ours) environment.insert(u"DISPLAY"_s, qEnvironmentVariable("DISPLAY"));
    for (const auto* name : {"HOME", "XDG_RUNTIME_DIR", "XDG_CONFIG_HOME"})
        environment.insert(QString::fromLatin1(name), world.path());
    // Looking through all plug-ins takes a busy computer many seconds.
    environment.insert(u"GST_REGISTRY"_s,
                       PathTools::parentFolder(String::fromUtf8(VARDEX_PROGRAM)) + u"/plug-ins"_s);
    if (const String services = world.filePath(u"services"_s); FileTools::exists(services))
        environment.insert(u"VARDEX_SERVICES"_s, services);
    process_.setProcessEnvironment(environment);
    process_.setProcessChannelMode(QProcess::ForwardedChannels);
    process_.start(program, StringList{u"--data-dir="_s + dataFolder(world)} + arguments);
    process_.waitForStarted();
}

RunningProgram::~RunningProgram() {
    kill();
    if (!testing::Test::HasFailure()) return;
    FileTools::writeFile(Paths::inData(PathTools::fileNameOf(world_) + u".log"_s),
                         FileTools::readFile(world_ + u"/data/vardex.log"_s));
}

Milliseconds RunningProgram::terminate() {
    const std::int64_t begin = tickMs();
    ::kill(pid(), SIGTERM);
    return Milliseconds(waitForEnd() == 0 ? tickMs() - begin : -1);
}

void RunningProgram::kill() {
    process_.kill();
    process_.waitForFinished();
}

int RunningProgram::waitForEnd(Milliseconds limit) {
    if (isRunning() && !process_.waitForFinished(static_cast<int>(limit.count()))) return -1;
    return process_.exitStatus() == QProcess::NormalExit ? process_.exitCode() : -2;
}

}  // namespace vardex
