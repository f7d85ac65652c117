#pragma once

#include "runtime/bounded_call.h"
#include "settings/vardex_document.h"

namespace vardex {

/// Below the data folder.
namespace FileNames {
inline constexpr Name settings{u"settings.vxp"};
inline constexpr Name settingsBackup{u"settings.bak"};
}  // namespace FileNames

/// Where the settings that were loaded came from.
enum class SettingsOrigin {
    File,      ///< the stored settings
    Backup,    ///< the stored ones were damaged or gone; these are the previous ones
    Prepared,  ///< a document that somebody put into the data folder for the first start
    Shipped,   ///< first start, with the document that ships with the program
    Lost,      ///< as Shipped, because neither the stored settings nor the previous ones are whole
    Locked,    ///< as Shipped, until somebody brings the key of the stored settings
};
/// What somebody or the program itself has saved before.
inline bool isStored(SettingsOrigin origin) {
    return origin == SettingsOrigin::File || origin == SettingsOrigin::Backup;
}
/// The program's own document, in which nobody has set up anything yet.
inline bool isNew(SettingsOrigin origin) {
    return origin == SettingsOrigin::Shipped || origin == SettingsOrigin::Lost ||
           origin == SettingsOrigin::Locked;
}

/// The settings on disk: the current document and the one before it, so that there is always a
/// whole one, whenever the program is killed.
class SettingsFile {
public:
    /// Never empty. Settings that began beside a faulty prepared document give way to it as soon as
    /// it is corrected, unless somebody has changed them.
    SettingsOrigin load(VardexDocument& document);
    /// False when it could not be written; then the old file stays. A disk that hangs is waited for
    /// for some seconds.
    bool save(const VardexDocument& document);

private:
    bool waitUntilWritten();

    ByteString stored_;   ///< the text of the file, to save only what changed
    ByteString written_;  ///< what is being written
    BoundedCall<bool> writing_;
};

}  // namespace vardex
