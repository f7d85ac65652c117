#pragma once

class QWidget;

namespace vardex {

class AppContext;

/// Looks for an update in front of the user: progress, question, result. `install` is for somebody
/// who has decided already.
enum class UpdateRun { Ask, Install };
void runUpdate(AppContext& context, QWidget* owner, UpdateRun run);

}  // namespace vardex
