#include "app/command_line.h"

#include <QDir>
#include <utility>

#include "runtime/names.h"

namespace vardex {

CommandLineOptions CommandLineOptions::parse(const StringList& arguments) {
    CommandLineOptions options;
    StringList rest;
    const String dataDir = CommandLine::dataDir + QStringLiteral("=");
    for (const String& argument : arguments) {
        if (argument.startsWith(dataDir) && argument != dataDir)
            options.dataFolder =
                QDir::cleanPath(QDir::current().absoluteFilePath(argument.mid(dataDir.size())));
        else
            rest.append(argument);
    }

    static const std::pair<Name, Task> kTasks[] = {
        {CommandLine::service, Task::RunService},
        {CommandLine::installService, Task::InstallService},
        {CommandLine::disableService, Task::DisableService},
        {CommandLine::uninstallService, Task::UninstallService}};
    for (const auto& [word, task] : kTasks)
        if (rest == StringList{word}) options.task = task;

    options.hidden = rest.contains(CommandLine::hidden());
    options.debugLog = rest.contains(CommandLine::debugLog());
    const String wait = CommandLine::wait + QStringLiteral("=");
    for (const String& argument : rest)
        if (argument.startsWith(wait)) options.waitSeconds = toInt(argument.mid(wait.size()));
    return options;
}

StringList CommandLineOptions::dataFolderArguments() const {
    if (dataFolder.isEmpty()) return {};
    return {CommandLine::dataDir() + u'=' + dataFolder};
}

}  // namespace vardex
