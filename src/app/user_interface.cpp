#include "app/user_interface.h"

#include <algorithm>
#include <cstdio>
#include <utility>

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

/// The web page shows them, too, until somebody reads them in a window.
void UserInterface::showLosses(LossList& losses) {
    const String text = losses.text();
    if (std::exchange(losses_, text) != text && !text.isEmpty()) print(text);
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
