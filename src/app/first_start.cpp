#include "app/first_start.h"

#include "app/auto_setup.h"
#include "app/capture_rates.h"
#include "settings/discovery_settings.h"
#include "texts/source_kinds.h"
#include "texts/startup_texts.h"

namespace vardex {

namespace {

DestinationSettings makePictures(SettingsDocument& settings) {
    return settings.makeDestination(DestinationKinds::picture, StartupTexts::motionPictures, 500);
}

void addCamera(SettingsDocument& settings, const String& device) {
    SourceSettings source = settings.makeSource(SourceKinds::device);
    source.setName(device.trimmed());
    source.setAddress(device);
    source.setCaptureInterval(100);
    chooseProcessor(source, ProcessorKinds::motion);
    ProcessorSettings detector = findMotionDetector(source);

    const DestinationSettings pictures = makePictures(settings);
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

bool FirstStart::hasMade(SettingsDocument& settings, const DestinationSettings& pictures,
                         const ZoneSettings& zone) {
    namespace T = StartupTexts;
    // The language may have changed since.
    const auto areNamed = [&](const Name& own, const Name& zones) {
        return pictures.name() == own && zone.name() == zones + u'1';
    };
    if (!areNamed(T::motionPictures.english(), T::newZoneName.english()) &&
        !areNamed(T::motionPictures.russian(), T::newZoneName.russian()))
        return false;

    DestinationSettings madePictures = makePictures(settings);
    madePictures.setId(pictures.id());
    madePictures.setName(pictures.name());
    ZoneSettings madeZone = settings.makeZone({});
    madeZone.setId(zone.id());
    madeZone.setName(zone.name());
    madeZone.setDestinationIds({pictures.id()});
    return pictures.isDeepEqual(madePictures) && zone.isDeepEqual(madeZone);
}

}  // namespace vardex
