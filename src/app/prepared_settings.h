#pragma once

#include "runtime/name.h"
#include "settings/vardex_document.h"

namespace vardex {

namespace FileNames {
/// Below the data folder, and among the resources the one that ships with the program.
inline constexpr Name defaultSettings{u"default-settings.xml"};
}  // namespace FileNames

/// The document that somebody has put into the data folder for the first start.
namespace PreparedSettings {

bool exist();
/// False when there is none, or it is faulty, which the log then explains; then nothing changes.
bool read(VardexDocument& document);

}  // namespace PreparedSettings

}  // namespace vardex
