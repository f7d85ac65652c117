#include "app/first_start.h"

#include "app/auto_setup.h"
#include "app/capture_rates.h"
#include "settings/destination_settings.h"
#include "settings/discovery_settings.h"
#include "texts/source_kinds.h"
#include "texts/startup_texts.h"

namespace vardex {

namespace {

void addCamera(SettingsDocument& settings, const String& device) {
    SourceSettings source = settings.makeSource(SourceKinds::device);
    source.setName(device.trimmed());
    source.setAddress(device);
    source.setCaptureInterval(100);
    chooseProcessor(source, ProcessorKinds::motion);
    ProcessorSettings detector = findMotionDetector(source);

    const DestinationSettings pictures =
        settings.makeDestination(DestinationKinds::picture, StartupTexts::motionPictures, 500);
    detector.appendChild(pictures);
    ZoneSettings zone = settings.makeZone(detector);
    zone.setDestinationIds({pictures.id()});
    detector.appendChild(zone);

    settings.addSource(source);
    AutoSetup::remember(settings, {.attached = {device}});
}

void addScreen(SettingsDocument& settings) {
    SourceSettings source = settings.makeSource(SourceKinds::screen);
    source.setName(SourceKindTexts::labels(SourceKinds::screen));
    source.setCaptureInterval(500);
    // Otherwise an "OK" in its settings would look like a change.
    source.setRate(CaptureRates::choiceOf(source).value_or(0));
    settings.addSource(source);
    settings.discoverySettings().setFirstScreen(source);
}

}  // namespace

bool FirstStart::addSource(SettingsDocument& settings, const FoundSources& found) {
    if (!found.attached.isEmpty())
        addCamera(settings, found.attached[0]);
    else if (found.hasScreen)
        addScreen(settings);
    else if (!found.test.isEmpty())
        addCamera(settings, found.test[0]);
    else
        return false;
    return true;
}

}  // namespace vardex
