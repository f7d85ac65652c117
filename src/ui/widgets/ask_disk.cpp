#include "ui/widgets/ask_disk.h"

#include "texts/ask_disk.h"
#include "texts/program_name.h"
#include "ui/widgets/message_box.h"
#include "ui/widgets/progress_window.h"

namespace vardex {

namespace T = AskDiskTexts;

void waitForDisk(QWidget* owner, Milliseconds patience,
                 const std::function<bool(Milliseconds limit, const StopToken& stop)>& wait) {
    constexpr Milliseconds kUsual(100);
    bool isThere = wait(kUsual, {});
    if (!isThere &&
        runWithProgress(owner, {.message = T::waiting, .title = programName},
                        [&](const StopToken& stop) { isThere = wait(patience, stop); }) &&
        !isThere)
        showMessage(owner, T::silent, QMessageBox::Warning);
}

}  // namespace vardex
