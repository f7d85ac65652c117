#include "app/service_setup.h"

#include <unistd.h>

#include <QFileInfo>

#include "app/start_menu.h"
#include "app/updates/installation.h"
#include "platform/process_rules.h"
#include "runtime/files.h"
#include "runtime/paths.h"

namespace vardex {

ServiceSetup::ServiceSetup(ServiceControl& services, Processes& processes, StringList arguments)
    : services_(services), processes_(processes), autorun_(services, std::move(arguments)) {}

bool ServiceSetup::uninstall() {
    services_.stop(Autorun::kServiceName);
    services_.remove(Autorun::kServiceName);
    autorun_.switchOff();
    StringList programs{Paths::program()};
    if (const auto installation = Installation::of(Paths::program()))
        for (const String& version : installation->versions())
            programs.append(installation->programOf(version));
    programs.removeDuplicates();
    for (const String& program : programs)
        for (const int pid :
             processesToEnd(processes_.list(), program, Descendants::Keep, getpid()))
            processes_.kill(pid);
    return removeProgram();
}

bool ServiceSetup::removeProgram() {
    const String program = Paths::program(), folder = PathTools::parentFolder(program);
    if (program.startsWith(u"/usr/"_s) || !QFileInfo(folder).isWritable()) return false;
    if (const auto installation = Installation::of(program)) {
        removeFromStartMenu(*installation);
        return FileTools::remove(installation->link()) &&
               FileTools::deleteTree(installation->folder());
    }
    const bool removed = FileTools::remove(program);
    FileTools::removeFolder(folder);
    return removed;
}

bool ServiceSetup::handOver(const String& startArgument) {
    const String name = Autorun::kServiceName;
    const UnitSpec unit = autorun_.unit();
    if (services_.installed(name) && !services_.runsWith(unit)) return false;
    if (!(services_.installed(name) ? services_.enable(name, true) : services_.install(unit)))
        return false;
    services_.start(name, startArgument);
    return services_.running(name);
}

}  // namespace vardex
