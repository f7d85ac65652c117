#pragma once

#include "texts/text.h"

/// What the event-stamp destination writes on its pictures. Someone who comes and goes is two
/// motions, so half of them are visits.
namespace vardex::StampTexts {

inline constexpr Text label{u"Motion started", u"Начало движения"};
inline constexpr Text today{u"Today: %1 visits, %2 motions", u"Сегодня: визитов %1, движений %2"};
inline constexpr Text total{u"30 days: %1 visits, %2 motions", u"30 дней: визитов %1, движений %2"};

}  // namespace vardex::StampTexts
