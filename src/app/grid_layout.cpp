#include "app/grid_layout.h"

#include <algorithm>
#include <cmath>

namespace vardex {

GridLayout parseGridLayout(const String& text, int sources) {
    if (!text.contains(u'x') && sources > 0) {
        const int columns = static_cast<int>(std::ceil(std::sqrt(double(sources))));
        return {columns, (sources + columns - 1) / columns};
    }
    const auto part = [&](const String& number) { return std::max(toInt(number), 1); };
    return {part(textBefore(text, u"x"_s)), part(textAfter(text, u"x"_s))};
}

}  // namespace vardex
