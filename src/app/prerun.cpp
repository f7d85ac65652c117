#include "app/prerun.h"

#include <unistd.h>

#include <QFileInfo>

#include "app/settings_file.h"
#include "runtime/log.h"
#include "runtime/paths.h"

namespace vardex {

void runPrerunAction(Processes& processes, const String& script) {
    if (script.isEmpty()) return;
    // With root's rights only what root wrote.
    const QFileInfo settings(Paths::inData(FileNames::settings));
    if (geteuid() == 0 && settings.exists() && settings.ownerId() != 0) {
        writeLog(QStringLiteral("The start script is not root's and was not run"));
        return;
    }
    const String text = String(script).replace(QStringLiteral("\r\n"), QStringLiteral("\n"));
    processes.launch({QStringLiteral("/bin/sh"),
                      {QStringLiteral("-c"), text},
                      PathTools::parentFolder(Paths::program()),
                      {}},
                     Processes::Wait::No);
}

}  // namespace vardex
