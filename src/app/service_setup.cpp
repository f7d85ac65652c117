#include "app/service_setup.h"

#include <unistd.h>

#include <QFileInfo>
#include <algorithm>

#include "app/start_menu.h"
#include "app/updates/installation.h"
#include "platform/process_rules.h"
#include "runtime/files.h"
#include "runtime/paths.h"

namespace vardex {

ServiceSetup::ServiceSetup(ServiceControl& services, Processes& processes, StringList arguments)
    : services_(services), processes_(processes), autorun_(services, std::move(arguments)) {}

void ServiceSetup::uninstallService() {
    services_.stop(Autorun::kServiceName);
    services_.remove(Autorun::kServiceName);
    autorun_.switchOff();
}

StringList ServiceSetup::programFiles() {
    const String program = Paths::program();
    if (program.startsWith(u"/usr/"_s) || !QFileInfo(PathTools::parentFolder(program)).isWritable())
        return {};
    const auto installation = Installation::of(program);
    if (!installation) return {program};
    StringList files{installation->link(), installation->folder()};
    const String formpost = PathTools::folderOf(installation->link()) + u"formpost"_s;
    if (FileTools::exists(formpost)) files += formpost;
    return files;
}

bool ServiceSetup::uninstall() {
    const StringList files = programFiles();
    if (files.isEmpty()) return false;
    uninstallService();
    StringList programs{Paths::program()};
    const auto installation = Installation::of(Paths::program());
    if (installation)
        for (const String& version : installation->versions())
            programs.append(installation->programOf(version));
    programs.removeDuplicates();
    for (const String& program : programs)
        for (const int pid :
             processesToEnd(processes_.list(), program, Descendants::Keep, getpid()))
            processes_.kill(pid);
    if (installation) removeFromStartMenu(*installation);
    return std::ranges::all_of(files, FileTools::deleteTree);
}

bool ServiceSetup::handOver() {
    const String name = Autorun::kServiceName;
    const UnitSpec unit = autorun_.unit();
    if (services_.installed(name) && !services_.runsWith(unit)) return false;
    if (!(services_.installed(name) ? services_.enable(name, true) : services_.install(unit)))
        return false;
    services_.start(name);
    return services_.running(name);
}

}  // namespace vardex
