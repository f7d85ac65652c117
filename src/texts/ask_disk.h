#pragma once

#include "texts/text.h"

/// Waiting for a disk.
namespace vardex::AskDiskTexts {
inline constexpr Text waiting{u"Waiting for the disk…", u"Ожидание ответа диска…"};
inline constexpr Text silent{u"The disk is not responding. Check that it is connected.",
                             u"Диск не отвечает. Проверьте, подключён ли он."};
}  // namespace vardex::AskDiskTexts
