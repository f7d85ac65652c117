#pragma once

#include <optional>

#include "app/scenarios.h"

namespace vardex {

class AppContext;

/// What the user has decided on the way through a scenario.
struct ScenarioPlan {
    /// Makes it so in the settings, see AppContext::changeSettings(). Empty: there is nothing to
    /// do, because the user has cancelled, or knows what went wrong.
    std::function<bool()> change = {};
    /// What to tell them once it runs.
    std::function<String()> lastWords = {};
    /// There is a new camera, and the next choice says what happens with it.
    bool goesOn = false;
};

/// The windows of the start wizard's scenarios. Each function asks whatever has to be asked and
/// changes nothing: all windows edit copies or what stands nowhere yet.
class ScenarioWindows {
public:
    /// `attached` names the cameras at this computer.
    ScenarioWindows(AppContext& context, StringList attached, QWidget* owner);

    /// The camera watches for motion, and that leads to a destination of this kind.
    ScenarioPlan onMotion(const String& destinationKind);
    ScenarioPlan recordEverything();
    ScenarioPlan keepScreen();
    ScenarioPlan addNetworkCamera();
    ScenarioPlan publish();

private:
    SourceSettings choose(const std::vector<SourceSettings>& candidates);
    /// As choose(), for another processor; asks when something would end.
    SourceSettings chooseFor(const String& processorKind,
                             const std::vector<SourceSettings>& candidates);
    /// Whether one comes; nothing when the user does not want to wait.
    std::optional<bool> waitForPicture(const SourceSettings& camera);
    /// The user says what only they know; empty: cancelled.
    ActionSettings complete(ActionSettings action);
    bool openWebServer();
    void tellFailure(const String& reason);

    AppContext& context_;
    SettingsDocument& settings_;
    const StringList attached_;
    QWidget* const owner_;
};

}  // namespace vardex
