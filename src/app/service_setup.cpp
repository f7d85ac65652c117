#include "app/service_setup.h"

#include <unistd.h>

#include <QFileInfo>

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
    for (const int pid :
         processesToEnd(processes_.list(), Paths::program(), Descendants::Keep, getpid()))
        processes_.kill(pid);
    return removeProgram();
}

bool ServiceSetup::removeProgram() {
    const String program = Paths::program(), folder = PathTools::parentFolder(program);
    if (program.startsWith(u"/usr/"_s) || !QFileInfo(folder).isWritable()) return false;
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
