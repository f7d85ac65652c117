#pragma once

#include "texts/text.h"

/// What is said about cameras and boards.
namespace vardex::DeviceTexts {

/// Kind, width, height, pictures a second.
inline constexpr Text format{u"%1, %2 × %3, %4 fps", u"%1, %2 × %3, %4 кадр/с"};
inline constexpr Text preferredFormat{u"%1 (recommended)", u"%1 (рекомендуется)"};
inline constexpr Text unknownFormat{u"Unknown format", u"Неизвестный формат"};

}  // namespace vardex::DeviceTexts
