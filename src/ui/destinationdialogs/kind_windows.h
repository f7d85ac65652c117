#pragma once

#include <vector>

#include "settings/action_settings.h"
#include "texts/text.h"

class QWidget;

namespace vardex {

class AppContext;

/// The window in which the settings of one kind of destination stand, behind a button of the
/// editor. Only its OK changes the draft; true: it did.
struct KindWindow {
    Name kind;
    const Text& caption;
    bool (*edit)(AppContext& context, ActionSettings draft, QWidget* owner);
};
const std::vector<KindWindow>& kindWindows();

}  // namespace vardex
