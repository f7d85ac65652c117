#include "app/program_events.h"

#include "runtime/log.h"
#include "texts/startup_texts.h"

namespace vardex {

void ProgramEvents::drain(EventQueue& events, SettingsDocument& settings,
                          UserInterface& userInterface) {
    for (QueuedEvent event = events.pop(); !event.name.isEmpty(); event = events.pop()) {
        logDebug(QStringLiteral("Event %1: %2").arg(event.name, event.argument));
        if (event.name == Events::captureDriverHang)
            onDriverHang(settings, userInterface);
        else if (event.name == Events::diskFull)
            userInterface.onDiskFull(event.argument, true);
        else if (event.name == Events::diskOk)
            userInterface.onDiskFull(event.argument, false);
    }
}

/// Only a computer that starts the program by itself is of use after a restart.
void ProgramEvents::onDriverHang(SettingsDocument& settings, UserInterface& userInterface) {
    const InterfaceSettings options = settings.interfaceSettings();
    if (!options.autorun() || !options.rebootOnDriverHang()) return;
    constexpr int kSeconds = 60;
    writeLog(
        QStringLiteral("A camera's driver hangs; the computer restarts in %1 s").arg(kSeconds));
    if ((power_ && power_->scheduleReboot(kSeconds)) || refusalTold_) return;
    refusalTold_ = true;
    userInterface.tell(StartupTexts::rebootRefused);
}

}  // namespace vardex
