#pragma once

class QWidget;

namespace vardex {

class AppContext;

/// The start wizard: says in plain words what the program can do, and sets up what the user
/// chooses. True: the program's options have changed and are to be applied and saved.
/// Cameras that come while it is open are offered at once, but not while a scenario asks.
bool openStartWizard(AppContext& context, QWidget* owner);

}  // namespace vardex
