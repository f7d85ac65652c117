#pragma once

#include "texts/text.h"

/// Why something is not being saved, on a source's picture, on the web page and in the log. The
/// destination's name follows.
namespace vardex::RecordingTexts {

inline constexpr Text full{u"Disk full: “%1” is not being saved",
                           u"Диск заполнен: «%1» не сохраняется"};
/// By the name of the setting.
inline constexpr Text onlyReserveLeft{
    u"Disk full up to “Always leave free”: “%1” is not being saved",
    u"Диск заполнен до границы «Всегда оставлять свободным»: «%1» не сохраняется"};
inline constexpr Text notWritable{u"Cannot write to the disk: “%1” is not being saved",
                                  u"Нет доступа для записи на диск: «%1» не сохраняется"};
inline constexpr Text notConnected{u"Disk not connected: “%1” is not being saved",
                                   u"Диск не подключён: «%1» не сохраняется"};
inline constexpr Text notSaved{u"“%1” is not being saved", u"«%1» не сохраняется"};

/// The source's name, and one of the texts above.
inline constexpr Text ofSource{u"%1: %2", u"%1: %2"};

}  // namespace vardex::RecordingTexts
