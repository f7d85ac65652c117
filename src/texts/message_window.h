#pragma once

#include "texts/text.h"

/// The window of a message.
namespace vardex::MessageWindowTexts {
/// In the menu of the selected text.
inline constexpr Text copy{u"Copy", u"Копировать"};
}  // namespace vardex::MessageWindowTexts
