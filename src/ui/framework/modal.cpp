#include "ui/framework/modal.h"

#include <QPointer>
#include <vector>

namespace vardex {
inline namespace framework {

namespace {
std::vector<QPointer<QDialog>> openDialogs;
}

int runModal(QDialog& dialog) {
    openDialogs.emplace_back(&dialog);
    const int code = dialog.exec();
    openDialogs.pop_back();
    return code;
}

void endModals(int code) {
    const auto dialogs = openDialogs;
    for (auto it = dialogs.rbegin(); it != dialogs.rend(); ++it) {
        if (*it) (*it)->done(code);
    }
}

}  // namespace framework
}  // namespace vardex
