#pragma once

#include <string>
#include <vector>

#include "platform/capture_backend.h"

/// The encoders for capture files: those whose output a Matroska file takes.
namespace vardex::Encoders {

enum class Kind { Video, Audio };

/// Their labels are what people choose and what the settings store.
std::vector<DeviceInfo> list(Kind kind);

/// The elements of the encoder with that label, fit to keep up with a camera. A label that is not
/// there (any more) gives the default encoder, so that a recording never fails for its sake.
std::string description(Kind kind, const String& label);

}  // namespace vardex::Encoders
