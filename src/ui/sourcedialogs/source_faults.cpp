#include "ui/sourcedialogs/source_faults.h"

#include <algorithm>

#include "capture/device/board_input_source.h"
#include "capture/network/network_camera_source.h"
#include "frame/picture_files.h"
#include "runtime/paths.h"

namespace vardex {

namespace {

bool isOneOf(const String& kind, std::initializer_list<Name> kinds) {
    return std::ranges::any_of(kinds, [&](const Name& one) { return kind == one; });
}

/// What is wrong with what the source takes its pictures from.
SourceFault findDetailFault(const SourceSettings& source) {
    const String kind = source.kind();
    const String address = source.address().trimmed();
    if (kind == SourceKinds::file) {
        if (address.isEmpty()) return SourceFault::NoFile;
        const String extension = PathTools::extensionOf(address).toLower();
        if (!pictureExtensions().contains(extension)) return SourceFault::NoPicture;
    }
    if (kind == SourceKinds::network && !isCameraUrl(address)) return SourceFault::BadAddress;
    if (isOneOf(kind, {SourceKinds::device, SourceKinds::deviceStill, SourceKinds::deviceInput}) &&
        address.isEmpty())
        return SourceFault::NoDevice;
    if (isOneOf(kind, {SourceKinds::networkFound, SourceKinds::networkModel,
                       SourceKinds::networkRotation}) &&
        source.urls().isEmpty())
        return SourceFault::NoCamera;
    if (kind == SourceKinds::plugin && address.isEmpty()) return SourceFault::NoPlugin;
    return SourceFault::None;
}

/// Kinds of which several sources may show the same.
bool mayShareAddress(const String& kind, bool isNew) {
    return isOneOf(kind, {SourceKinds::screen, SourceKinds::networkRotation,
                          SourceKinds::networkFound, SourceKinds::plugin}) ||
           (!isNew && isOneOf(kind, {SourceKinds::networkModel, SourceKinds::network}));
}

SourceFault findConflict(const SourceSettings& source, const SourceSettings& other, bool isNew) {
    const String address = source.address(), otherAddress = other.address();
    if (address.isEmpty()) return SourceFault::None;
    if (source.kind() == other.kind() && address == otherAddress &&
        !mayShareAddress(source.kind(), isNew))
        return SourceFault::AddressTaken;
    const auto boardOf = [](const String& input) {
        return BoardInputSource::parseAddress(input).deviceName;
    };
    if (source.kind() == SourceKinds::device && other.kind() == SourceKinds::deviceInput &&
        address == boardOf(otherAddress))
        return SourceFault::UsedByInputs;
    if (source.kind() == SourceKinds::deviceInput && other.kind() == SourceKinds::device &&
        boardOf(address) == otherAddress)
        return SourceFault::UsedByOneSource;
    return SourceFault::None;
}

}  // namespace

SourceFault findFault(const SourceSettings& source, const std::vector<SourceSettings>& sources) {
    std::vector<SourceSettings> others = sources;
    const bool isNew = std::erase_if(others, [&](const SourceSettings& other) {
                           return other.id() == source.id();
                       }) == 0;
    if (source.name().trimmed().isEmpty()) return SourceFault::NoName;
    if (std::ranges::find(others, source.name(), &SourceSettings::name) != others.end())
        return SourceFault::NameTaken;
    if (const SourceFault fault = findDetailFault(source); fault != SourceFault::None) return fault;
    for (const SourceSettings& other : others)
        if (const SourceFault fault = findConflict(source, other, isNew);
            fault != SourceFault::None)
            return fault;
    return SourceFault::None;
}

}  // namespace vardex
