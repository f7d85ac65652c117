#include "ui/sourcedialogs/source_faults.h"

#include <algorithm>

#include "capture/device/board_input_source.h"
#include "capture/network/network_camera_source.h"
#include "frame/picture_files.h"
#include "runtime/paths.h"

namespace vardex {

namespace {

SourceFault findAddressFault(const String& address) {
    if (address.startsWith(u"rtsp"_s, Qt::CaseInsensitive)) return SourceFault::RtspAddress;
    if (hasRawLogin(address)) return SourceFault::RawLogin;
    return isCameraUrl(address) ? SourceFault::None : SourceFault::BadAddress;
}

bool mayCaptureTheSame(const SourceSettings& source, bool isNew) {
    using enum SourceKind::Same;
    const auto same = SourceKind::of(source.kind()).same;
    return same == Allowed || (same == Kept && !isNew);
}

SourceFault findConflict(const SourceSettings& source, const SourceSettings& other, bool isNew) {
    const String address = source.address(), otherAddress = other.address();
    if (address.isEmpty()) return SourceFault::None;
    if (source.kind() == other.kind() && address == otherAddress &&
        !mayCaptureTheSame(source, isNew))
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

SourceFault findChoiceFault(const SourceSettings& source) {
    using enum SourceKind::From;
    const SourceKind& kind = SourceKind::of(source.kind());
    const String address = source.address().trimmed();
    if (kind.from == CameraAddress) return findAddressFault(address);
    if (kind.captured && source.attribute(*kind.captured).trimmed().isEmpty())
        return SourceFault::NothingChosen;
    if (kind.from == PictureFile &&
        !pictureExtensions().contains(PathTools::extensionOf(address).toLower()))
        return SourceFault::NoPicture;
    return SourceFault::None;
}

SourceFault findFault(const SourceSettings& source, const std::vector<SourceSettings>& sources) {
    std::vector<SourceSettings> others;
    StringList names;
    SourceSettings before;
    for (const SourceSettings& other : sources) {
        if (other.id() == source.id()) {
            before = other;
            continue;
        }
        others.push_back(other);
        names += other.name();
    }
    const bool isNew = before.isEmpty();
    if (source.name().trimmed().isEmpty()) return SourceFault::NoName;
    if (isNameTaken(source.name(), before.name(), names)) return SourceFault::NameTaken;
    if (const SourceFault fault = findChoiceFault(source); fault != SourceFault::None) return fault;
    for (const SourceSettings& other : others)
        if (const SourceFault fault = findConflict(source, other, isNew);
            fault != SourceFault::None)
            return fault;
    return SourceFault::None;
}

}  // namespace vardex
