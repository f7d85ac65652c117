#include "settings/processor_settings.h"
#include "ui/sourcedialogs/source_windows.h"

namespace vardex {

// The window follows.
bool editMotionDetector(AppContext&, const NeighbourWindows&, const SourceSettings&,
                        ProcessorSettings, QWidget*) {
    return false;
}

}  // namespace vardex
