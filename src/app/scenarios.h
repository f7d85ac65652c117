#pragma once

#include "app/settings_document.h"

class QSize;

/// What the start wizard makes of the settings, without its windows. Only what is named by a verb
/// changes the working model, and only once the user has gone through all of them.
namespace vardex::Scenarios {

// --- what there is to choose from ----------------------------------------------------------------

/// The sources that are switched on and whose device is there. `attached` names the cameras at this
/// computer.
std::vector<SourceSettings> usableSources(const SettingsDocument& settings,
                                          const StringList& attached);
/// Those of them that are cameras, at this computer or on the network.
std::vector<SourceSettings> usableCameras(const SettingsDocument& settings,
                                          const StringList& attached);

/// A source either watches for motion or runs at intervals. The names of the destinations that get
/// pictures today and would get none with the processor of that kind.
StringList endedBy(const SourceSettings& source, const String& processorKind);

/// A screen of which nothing is kept, such as a first start shows. Empty: there is none.
SourceSettings findShownScreen(const SettingsDocument& settings);

// --- motion leads to something -------------------------------------------------------------------

/// Where it counts. What a first start has made and nobody has changed is taken up, as a copy.
ZoneSettings motionZone(SettingsDocument& settings, const SourceSettings& camera);
/// What it leads to, as far as it goes without the user. Pictures that the zone stores already are
/// taken up, too.
ActionSettings motionDestination(SettingsDocument& settings, const SourceSettings& camera,
                                 const ZoneSettings& zone, const String& kind);
/// The camera watches for motion from now on. A new film takes the place of those before.
void watchForMotion(const SourceSettings& camera, const ZoneSettings& zone,
                    const ActionSettings& action);

// --- the others ----------------------------------------------------------------------------------

void recordEverything(SettingsDocument& settings, SourceSettings camera);

/// Not archived, the pictures are only shown. A screen that is shown already is taken up.
void keepScreen(SettingsDocument& settings, bool inArchive);

/// The newest picture stands below the web server's folder; the name of its file.
String publish(SettingsDocument& settings, const SourceSettings& source);

}  // namespace vardex::Scenarios
