#pragma once

#include <memory>
#include <vector>

#include "app/live_model.h"
#include "app/scheduler.h"
#include "app/settings_document.h"
#include "app/user_interface.h"
#include "runtime/events.h"

namespace vardex {

class DeviceMonitor;
class KeyStore;
class PluginManager;
class WebServer;

/// Something that runs beside the sources as long as the program does, and follows the settings:
/// the web server, the message queue, the search for cameras. Each is one entry in the list that
/// AppContext::startServices starts.
struct AppService {
    virtual ~AppService() = default;
    /// At the start, and after every change of the settings. Starts what they switch on.
    virtual void applySettings(SettingsDocument& settings) = 0;
    /// Fills in what the document keeps for the service, just before it is saved.
    virtual void storeState(SettingsDocument& /*settings*/) {}
    /// Ends everything that the service runs, within a second or two.
    virtual void stop() = 0;
};

/// The settings and everything that follows them. Windows and the program itself go through here;
/// nothing below knows it. GUI thread only.
class AppContext {
public:
    AppContext();
    ~AppContext();

    SettingsDocument& settings() { return settings_; }
    LiveModel& liveModel();
    DeviceMonitor& deviceMonitor();
    PluginManager& pluginManager();
    WebServer& webServer();
    EventQueue& events();
    KeyStore& keyStore();

    /// Who hears what the user should know; without one there is no window.
    void setUserInterface(UserInterface* userInterface);
    UserInterface& userInterface();

    /// Brings everything to life, once.
    void startServices();
    /// Stores everything and ends everything, in the order that loses nothing. Once; then only the
    /// settings can still be read.
    void stopServices();

    enum class Save { No, Yes };
    /// Makes the working settings those that run, after every change of them. False when they could
    /// not be saved, which the user was told.
    bool applySettings(Save save);
    /// Forgets what was not applied, and ends what only a dialog started.
    void revertSettings();

    /// Everything off, and nothing saved, while another instance does the work.
    void suspend();
    /// Reads the settings again, which the other instance may have changed, and goes on.
    void resume();
    bool isSuspended() const;

    /// The address under which a browser elsewhere reaches a page of the web server.
    String externalUrl(const String& path);

private:
    struct Parts;
    SettingsDocument settings_;
    std::unique_ptr<Parts> parts_;
};

}  // namespace vardex
