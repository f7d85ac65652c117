#pragma once

class QWidget;

namespace vardex {

class AppContext;

/// Asks what to do about the new version that waits, and does it. Whoever closes the question is
/// asked again after the next daily check.
void askAboutUpdate(AppContext& context, QWidget* owner);

}  // namespace vardex
