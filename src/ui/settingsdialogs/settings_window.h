#pragma once

#include <functional>
#include <vector>

#include "texts/text.h"

class QWidget;

namespace vardex {

class AppContext;
class SettingsPage;

/// One tab of the settings window. Its page is made anew whenever the window opens.
struct SettingsTab {
    Text caption;
    std::function<SettingsPage*()> makePage;
};

/// The settings window: waits until it has closed. True: the settings are to be applied and saved.
///
/// Its pages hold what the user has chosen. Apply stores it and makes it run, OK stores it and
/// closes; every other end forgets what has changed since. `firstTab` -1 is the one that was open
/// last.
bool editSettings(AppContext& context, QWidget* owner, const std::vector<SettingsTab>& tabs,
                  int firstTab = -1);

}  // namespace vardex
