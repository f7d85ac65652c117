#pragma once

#include <functional>

#include "app/settings_file.h"

namespace vardex {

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
    ModelSettingsNode committedModel() const { return committed_; }
    /// The working model becomes the committed one, every source with an address in the web.
    void commit();
    /// The working model becomes a copy of the committed one again. Sections and ids stay.
    void revert();
    /// For a change that comes from elsewhere while a dialog may be open: applies it to both.
    void changeModel(const std::function<void(ModelSettingsNode&)>& change);

    // The working model.
    /// The element whose children are the sources; edit it in place.
    ModelSettingsNode workingRoot() const;
    /// In the order of the document.
    std::vector<SourceSettingsNode> sourceNodes() const { return workingRoot().listSources(); }
    /// An empty handle when there is none.
    SourceSettingsNode findSourceById(std::uint32_t id) const;
    /// Appends a source that has no parent yet.
    void addSource(const SourceSettingsNode& source);
    /// A new source of that kind (see SourceKinds) with id, web id, name and processors, switched
    /// on and running at intervals; not yet added.
    SourceSettingsNode makeSource(const String& kind);
    /// One processor of each kind, for a source without any; the interval trigger is on.
    void createDefaultProcessors(SourceSettingsNode source);

    // The sections. Each handle is the live element, created when it was missing.
    VardexDocument root() const { return root_; }
    InterfaceSettings interfaceSettings();
    StartupOptions startupOptions();
    DialupSettings dialupSettings();
    IpRegistrationSettings ipRegistrationSection();
    MainSettingsNode mainSettings();
    SmsQueueSettings secondarySection();
    WebServerSettingsNode webSection();
    RelaySettings relaySection();
    DiscoverySettings discovery();
    WindowStatesSettings windowStates();

    // Ids and names.
    /// Never handed out twice.
    std::uint32_t newObjectId();
    /// `base`, or the language's word when it is empty, with the smallest free number.
    String uniqueSourceName(const String& base = {}) const;

private:
    void complete();

    SettingsFile file_;
    VardexDocument root_;
    ModelSettingsNode committed_;
};

/// The first processor of that kind (see ProcessorKinds); an empty handle when there is none.
ProcessorSettingsNode findProcessor(const SourceSettingsNode& source, const String& kind);
ProcessorSettingsNode findIntervalTrigger(const SourceSettingsNode& source);
ProcessorSettingsNode findMotionDetector(const SourceSettingsNode& source);
/// Switches the processor of that kind on and the others off.
void chooseProcessor(const SourceSettingsNode& source, const String& kind);
/// As SettingsDocument::uniqueSourceName, among the processor's destinations or zones.
String uniqueActionName(const ProcessorSettingsNode& processor, const String& base = {});
String uniqueZoneName(const ProcessorSettingsNode& processor, const String& base = {});

/// The source's schedule, created when it was missing.
ScheduleNode scheduleOf(SourceSettingsNode source);
void setSchedule(SourceSettingsNode source, const ScheduleNode& schedule);

}  // namespace vardex
