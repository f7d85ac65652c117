#include "settings/source_kinds.h"

#include "settings/source_settings.h"

namespace vardex {

namespace {

using enum SourceKind::From;
using enum SourceKind::Same;
using enum SourceKind::Pace;

constexpr const Key *kAddress = &Keys::address, *kUrls = &Keys::urls;

constexpr SourceKind kKinds[] = {
    {SourceKinds::device, List, kAddress, Refused, Own, 30},
    {SourceKinds::deviceInput, List, kAddress, Refused, Milliseconds, 30},
    {SourceKinds::deviceLegacy, Nothing, nullptr, Allowed, Chosen, 0},
    {SourceKinds::deviceStill, List, kAddress, Refused, Chosen, 0},
    {SourceKinds::file, PictureFile, kAddress, Refused, Own, 100},
    {SourceKinds::network, CameraAddress, kAddress, Kept, Chosen, 250},
    {SourceKinds::networkFound, List, kUrls, Allowed, Chosen, 50},
    {SourceKinds::networkModel, List, kUrls, Kept, Chosen, 0},
    {SourceKinds::networkRotation, WholeList, kUrls, Allowed, Chosen, 2000},
    {SourceKinds::plugin, List, kAddress, Allowed, Chosen, 50},
    {SourceKinds::screen, Nothing, nullptr, Allowed, Chosen, 0},
};
constexpr SourceKind kUnknown{{u""}, Nothing, nullptr, Refused, Chosen, 0};

}  // namespace

const SourceKind& SourceKind::of(const String& kind) {
    for (const SourceKind& known : kKinds)
        if (known.name == kind) return known;
    return kUnknown;
}

}  // namespace vardex
