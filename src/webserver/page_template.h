#pragma once

#include "runtime/name.h"

/// The texts that pages are made of. Each lies in the templates folder, where the user may change
/// it; a missing one is put there anew from what the program ships, and so is one that is still as
/// an earlier version of the program wrote it.
namespace vardex::PageTemplate {

/// Below the data folder and among what the program ships.
inline constexpr Name folderName{u"templates"};

/// The template as it is now, so that a change shows with the next request.
String load(const String& name);
/// A template that users don't change.
String loadShipped(const String& name);

/// Replaces each "{{name}}" by its value, else by the text of that name in the current language.
/// What is put in is not searched again, and a placeholder that nobody knows stays.
String fill(const String& text, const StringMap& values);

}  // namespace vardex::PageTemplate
