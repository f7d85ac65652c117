#include "ui/mainwindow/program_icon.h"

#include "runtime/paths.h"

namespace vardex {

QIcon programIcon() {
    QIcon icon;
    for (const int side : {16, 22, 24, 32, 48, 64, 128, 256})
        icon.addFile(Paths::resources() + u"/icons/hicolor/%1x%1/apps/vardex.png"_s.arg(side));
    return icon;
}

}  // namespace vardex
