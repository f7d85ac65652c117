#include "settings/image_settings.h"
#include "ui/sourcedialogs/source_windows.h"

namespace vardex {

// The window follows.
bool editMarks(AppContext&, const SourceSettings&, ImageSettings, QWidget*) { return false; }
bool editDestinationMarks(AppContext&, const SourceSettings&, const String&, ImageSettings,
                          QWidget*) {
    return false;
}

}  // namespace vardex
