#include "ui/framework/attended.h"

#include <QApplication>

namespace vardex {

namespace {
bool attendedFlag = true;
}

bool isAttended() { return attendedFlag && dynamic_cast<QApplication*>(qApp) != nullptr; }

void setAttended(bool attended) { attendedFlag = attended; }

}  // namespace vardex
