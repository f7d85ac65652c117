#pragma once

#include <functional>

#include "app/settings_file.h"
#include "settings/processor_settings.h"
#include "settings/schedule_settings.h"
#include "settings/source_settings.h"

namespace vardex {

class ArchiveSettings;
class DialupSettings;
class DiscoverySettings;
class InterfaceSettings;
class IpRegistrationSettings;
class RelaySettings;
class SmsQueueSettings;
class StartupSettings;
class WebServerSettings;
class WindowStatesSettings;

/// The program's settings document: its file, its sections, the ids it hands out, and the model
/// (all sources) in two copies: the working one, which dialogs edit, and the committed one, to
/// which a Cancel goes back. GUI thread only.
class SettingsDocument {
public:
    SettingsDocument();

    SettingsOrigin load();
    /// Writes the committed model and everything else; false when that failed.
    bool save();

    // The two copies of the model.
    /// What runs and is saved.
    ModelSettings committedModel() const { return committed_; }
    /// The working model becomes the committed one, every source with an address in the web.
    void commit();
    /// The working model becomes a copy of the committed one again. Sections and ids stay.
    void revert();
    /// For a change that comes from elsewhere while a dialog may be open: applies it to both.
    void changeModel(const std::function<void(ModelSettings&)>& change);

    // The working model.
    /// The element whose children are the sources; edit it in place.
    ModelSettings workingRoot() const;
    /// In the order of the document.
    std::vector<SourceSettings> sourceNodes() const { return workingRoot().sources(); }
    /// An empty handle when there is none.
    SourceSettings findSourceById(std::uint32_t id) const;
    /// Appends a source that has no parent yet.
    void addSource(const SourceSettings& source);
    /// A new source of that kind (see SourceKinds) with id, web id, name and processors, switched
    /// on and running at intervals; not yet added.
    SourceSettings makeSource(const String& kind);
    /// A new destination of that kind (see ActionKinds) with an id, switched on; not yet added.
    ActionSettings makeAction(const String& kind, const String& name, std::uint32_t intervalMs);
    /// A new zone with id and name, switched on, over nearly the whole picture; not yet
    /// added.
    ZoneSettings makeZone(const ProcessorSettings& detector);
    /// Adds the processors that the source lacks, one of each kind. Where there was none the
    /// interval trigger is on.
    void createDefaultProcessors(SourceSettings source);

    // The sections. Each handle is the live element, created when it was missing.
    VardexDocument root() const { return root_; }
    InterfaceSettings interfaceSettings();
    StartupSettings startupSettings();
    DialupSettings dialupSettings();
    IpRegistrationSettings ipRegistrationSettings();
    ArchiveSettings archiveSettings();
    SmsQueueSettings smsQueue();
    WebServerSettings webServerSettings();
    RelaySettings relaySettings();
    DiscoverySettings discoverySettings();
    /// What a window remembers, see WindowStateNames.
    SettingsNode windowState(const Name& window);

    // Ids and names.
    /// Never handed out twice.
    std::uint32_t newObjectId();
    /// `base`, or the language's word when it is empty, with the smallest free number.
    String uniqueSourceName(const String& base = {}) const;

private:
    void complete();

    SettingsFile file_;
    VardexDocument root_;
    ModelSettings committed_;
};

/// As SettingsDocument::uniqueSourceName, among the processor's destinations or zones.
String uniqueActionName(const ProcessorSettings& processor, const String& base = {});
String uniqueZoneName(const ProcessorSettings& processor, const String& base = {});

}  // namespace vardex
