#include "settings/destination_kinds.h"

namespace vardex {

std::uint32_t usualInterval(const String& kind) {
    for (const DestinationKind& known : DestinationKinds::all)
        if (kind == known.name) return known.usualMs;
    return DestinationKind{u""}.usualMs;
}

}  // namespace vardex
