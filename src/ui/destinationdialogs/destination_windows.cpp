#include "ui/destinationdialogs/destination_windows.h"

namespace vardex {

// These windows follow one by one.
bool editDestinations(AppContext&, ProcessorSettings, const SourceSettings&, QWidget*) {
    return false;
}
bool editDestination(AppContext&, ProcessorSettings, std::uint32_t, const SourceSettings&,
                     QWidget*) {
    return false;
}
ActionSettings editDestination(AppContext&, const ActionSettings&, QWidget*) { return {}; }
void sendSms(AppContext&, QWidget*) {}

}  // namespace vardex
