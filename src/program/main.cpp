#include <QApplication>

#include "program/app.h"
#include "runtime/crash_report.h"
#include "runtime/log.h"
#include "runtime/paths.h"
#include "texts/dialog_texts.h"

using namespace vardex;

/// Qt ends a program that finds no display, so it gets one that nobody sees to fall back on. False:
/// the user has chosen.
static bool choosePlatform(bool isService) {
    if (qEnvironmentVariableIsSet("QT_QPA_PLATFORM")) return false;
    if (!isService && qEnvironmentVariableIsSet("DISPLAY"))
        qputenv("QT_QPA_PLATFORM", "xcb;offscreen");
    else if (!isService && qEnvironmentVariableIsSet("WAYLAND_DISPLAY"))
        qputenv("QT_QPA_PLATFORM", "wayland;offscreen");
    else
        qputenv("QT_QPA_PLATFORM", "offscreen");
    return true;
}

int main(int argc, char** argv) {
    StringList arguments;
    for (int i = 1; i < argc; ++i) arguments.append(QString::fromLocal8Bit(argv[i]));
    const CommandLineOptions options = CommandLineOptions::parse(arguments);

    Paths::setData(options.dataFolder);
    const String log = Paths::inData(u"vardex.log"_s);
    setLogPath(log);
    installCrashReport(log);
    setDebugLog(options.debugLog);
    writeLog(u"Started"_s);

    const bool isOurChoice = choosePlatform(options.task == CommandLineOptions::Task::RunService);
    QApplication application(argc, argv);
    if (isOurChoice) qunsetenv("QT_QPA_PLATFORM");  // not for the programs that we start
    QApplication::setApplicationName(DialogTexts::messageCaption);
    QApplication::setQuitOnLastWindowClosed(false);
    return App(options).run();
}
