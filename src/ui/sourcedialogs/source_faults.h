#pragma once

#include <vector>

#include "settings/source_settings.h"

namespace vardex {

/// Why a source cannot be stored as it is, in the order in which people are told.
enum class SourceFault {
    None,
    NoName,
    NameTaken,
    NothingChosen,  ///< of what this kind captures
    NoPicture,      ///< the file is not one that the program reads
    BadAddress,
    RtspAddress,
    RawLogin,        ///< signs of the password look like a part of the address
    AddressTaken,    ///< another source of this kind has it
    UsedByInputs,    ///< sources share the inputs of this device
    UsedByOneSource  ///< a source has the board of this input for itself
};

/// What is wrong with the address of a camera.
SourceFault findAddressFault(const String& address);
/// `sources` are all that there are; the one with the same id is the source itself as it was.
SourceFault findFault(const SourceSettings& source, const std::vector<SourceSettings>& sources);

}  // namespace vardex
