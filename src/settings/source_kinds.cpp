#include "settings/source_kinds.h"

namespace vardex {

const SourceKind& SourceKind::of(const String& kind) {
    static constexpr SourceKind kUnknown{
        {u""}, Offered::NoLonger, From::Nothing, nullptr, Same::Refused, Pace::Chosen, 0};
    for (const SourceKind& known : SourceKinds::all)
        if (kind == known.name) return known;
    return kUnknown;
}

}  // namespace vardex
