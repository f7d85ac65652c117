#include "app/user_interface.h"

#include <cstdio>

#include "runtime/log.h"
#include "texts/startup_texts.h"

namespace vardex {

void UserInterface::tell(const String& text) {
    writeLog(text);
    std::fprintf(stderr, "%s\n", toByteString(text).constData());
}

bool UserInterface::offerUpdate(const String& notice) {
    tell(notice);
    return true;
}

void UserInterface::onDiskFull(const String& sourceName, bool full) {
    if (full == withoutRoom_.contains(sourceName)) return;
    full ? withoutRoom_.append(sourceName) : static_cast<void>(withoutRoom_.removeAll(sourceName));
    tell(full ? StartupTexts::diskFull(sourceName) : StartupTexts::diskOk(sourceName));
}

}  // namespace vardex
