#pragma once

#include <cmath>
#include <cstdlib>

#include "texts/archive_viewer.h"
#include "texts/plural_text.h"

/// The playing speed of videos, by the position of the speed slider.
namespace vardex::VideoSpeed {

inline constexpr int kMost = 14, kNormal = 7;

inline double rateAt(int position) { return std::exp2(position - kNormal); }

inline String textAt(int position) {
    if (position == kNormal) return VideoPageTexts::normal;
    const String factor =
        PluralText(VideoPageTexts::times()).format(1U << std::abs(position - kNormal));
    return position > kNormal ? VideoPageTexts::faster(factor) : VideoPageTexts::slower(factor);
}

}  // namespace vardex::VideoSpeed
