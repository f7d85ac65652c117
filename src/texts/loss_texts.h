#pragma once

#include "texts/text.h"

/// What was lost, for people who were not there. %1: the destination with its sources; %2: since
/// when; %3: the reason, see SendingTexts and RecordingTexts; %4: until when.
namespace vardex::LossTexts {

inline constexpr Text notWorking{u"Since %2, “%1” has not always worked: %3",
                                 u"С %2 «%1» работает не всегда. %3"};
inline constexpr Text didNotWork{u"From %2 to %4, “%1” did not always work: %3",
                                 u"С %2 до %4 «%1» работало не всегда. %3"};
inline constexpr Text notSaved{u"Since %2, “%1” has not always been saved: %3.",
                               u"С %2 «%1» сохраняется не всегда: %3."};
inline constexpr Text wasNotSaved{u"From %2 to %4, “%1” was not always saved: %3.",
                                  u"С %2 до %4 «%1» сохранялось не всегда: %3."};
inline constexpr Text noCopies{u"Since %2, the copies of “%1” have not always been saved: %3.",
                               u"С %2 копии «%1» сохраняются не всегда: %3."};
inline constexpr Text hadNoCopies{u"From %2 to %4, the copies of “%1” were not always saved: %3.",
                                  u"С %2 до %4 копии «%1» сохранялись не всегда: %3."};

}  // namespace vardex::LossTexts
