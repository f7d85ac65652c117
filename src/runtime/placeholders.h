#pragma once

#include <functional>
#include <optional>

#include "runtime/text.h"

/// Texts with words in braces, as users and templates write them. Each "{word}" becomes its value,
/// be that empty; a word that nobody knows stays as it is. What is put in is not searched again.
namespace vardex {

enum class Braces { Single, Double };  ///< {word} or {{word}}
String fillPlaceholders(const String& text, const StringMap& values,
                        Braces braces = Braces::Single);

/// Nothing for a word that it doesn't know.
using PlaceholderValue = std::function<std::optional<String>(const String& word)>;
String fillPlaceholders(const String& text, const PlaceholderValue& valueOf,
                        Braces braces = Braces::Single);

}  // namespace vardex
