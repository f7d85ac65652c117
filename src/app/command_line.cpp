#include "app/command_line.h"

#include <QDir>
#include <utility>

namespace vardex {

namespace {
constexpr Name kDataFolder{u"--data-dir="};
constexpr Name kWait{u"wait="};
constexpr Name kHidden{u"--hidden"}, kDebugLog{u"--debug-log"};
}  // namespace

CommandLineOptions CommandLineOptions::parse(const StringList& arguments) {
    CommandLineOptions options;
    StringList rest;
    const String dataDir = kDataFolder;
    for (const String& argument : arguments) {
        if (argument.startsWith(dataDir) && argument != dataDir)
            options.dataFolder =
                QDir::cleanPath(QDir::current().absoluteFilePath(argument.mid(dataDir.size())));
        else
            rest.append(argument);
    }

    static const std::pair<Name, Task> kTasks[] = {
        {CommandLine::service, Task::RunService},
        {Name{u"--install-service"}, Task::InstallService},
        {Name{u"--disable-service"}, Task::DisableService},
        {Name{u"--uninstall-service"}, Task::UninstallService}};
    for (const auto& [word, task] : kTasks)
        if (rest == StringList{word}) options.task = task;

    options.tellVersion = rest.contains(u"--version"_s);
    options.hidden = rest.contains(kHidden);
    options.debugLog = rest.contains(kDebugLog);
    const String wait = kWait;
    for (const String& argument : rest)
        if (argument.startsWith(wait)) options.waitSeconds = toInt(argument.mid(wait.size()));
    return options;
}

StringList CommandLineOptions::dataFolderArguments() const {
    if (dataFolder.isEmpty()) return {};
    return {kDataFolder + dataFolder};
}

StringList CommandLineOptions::repeated(bool hidden) const {
    StringList arguments = dataFolderArguments();
    if (hidden) arguments += kHidden;
    if (debugLog) arguments += kDebugLog;
    return arguments;
}

}  // namespace vardex
