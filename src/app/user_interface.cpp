#include "app/user_interface.h"

#include <algorithm>
#include <cstdio>

#include "runtime/log.h"
#include "texts/recording_texts.h"

namespace vardex {

void UserInterface::tell(const String& text) {
    writeLog(text);
    print(text);
}

void UserInterface::print(const String& text) {
    if (!isLogShown()) std::fprintf(stderr, "%s\n", toByteString(text).constData());
}

bool UserInterface::offerUpdate(const String& notice) {
    tell(notice);
    return true;
}

void UserInterface::showTroubles(const std::vector<RecordingTrouble>& troubles) {
    for (const RecordingTrouble& trouble : troubles)
        if (std::ranges::count(troubles_, trouble) == 0)
            print(RecordingTexts::ofSource(trouble.source, trouble.text()));
    troubles_ = troubles;
}

}  // namespace vardex
