#pragma once

#include <functional>

#include "ui/sourcedialogs/neighbour_windows.h"

namespace vardex {

/// The start wizard: says in plain words what the program can do, and sets up what the user
/// chooses. True: the program's options have changed and are to be applied and saved.
///
/// Cameras that come while it is open are offered at once, but not while a scenario edits the
/// settings: then it calls `setEditing`.
bool openStartWizard(AppContext& context, const NeighbourWindows& neighbours,
                     std::function<void(bool)> setEditing, QWidget* owner);

}  // namespace vardex
