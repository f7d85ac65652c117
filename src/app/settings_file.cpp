#include "app/settings_file.h"

#include "runtime/files.h"
#include "runtime/log.h"
#include "runtime/packing.h"
#include "runtime/paths.h"

namespace vardex {

namespace {

String file() { return Paths::inData(FileNames::settings); }
String backup() { return Paths::inData(FileNames::settingsBackup); }

bool parse(const ByteString& xml, VardexDocument& document) {
    SettingsNode root = SettingsNode::make(Elements::vardex);
    if (!root.parseXml(xml)) return false;
    document.set(root);
    return !document.isEmpty();
}

PackedFile::Result read(const String& path, VardexDocument& document, ByteString& xml) {
    if (!FileTools::exists(path)) return PackedFile::Result::Missing;
    const auto keys = PackKeys::local();
    if (!keys) return PackedFile::Result::Damaged;
    const PackedFile::Result result = PackedFile::read(path, *keys, xml);
    if (result != PackedFile::Result::Ok) return result;
    return parse(xml, document) ? result : PackedFile::Result::Damaged;
}

/// The document that a first start begins with.
SettingsOrigin readDefault(VardexDocument& document) {
    const String prepared = Paths::inData(FileNames::defaultSettings);
    if (FileTools::exists(prepared)) {
        if (parse(FileTools::readFile(prepared), document)) return SettingsOrigin::Prepared;
        writeLog(u"%1 is not a settings document"_s.arg(prepared));
    }
    const String shipped = PathTools::join(Paths::resources(), FileNames::defaultSettings);
    if (!parse(FileTools::readFile(shipped), document)) document.ensureDefault();
    return SettingsOrigin::Shipped;
}

}  // namespace

SettingsOrigin SettingsFile::load(VardexDocument& document) {
    document = {};
    stored_.clear();
    ByteString xml;
    switch (read(file(), document, xml)) {
        case PackedFile::Result::Ok:
            stored_ = xml;
            return SettingsOrigin::File;
        case PackedFile::Result::Missing:
            return readDefault(document);
        case PackedFile::Result::Damaged:
            break;
    }
    const String aside = file() + u".damaged"_s;
    FileTools::copy(file(), aside);
    writeLog(u"The settings are damaged; they were kept as %1"_s.arg(aside));
    if (read(backup(), document, xml) != PackedFile::Result::Ok) {
        readDefault(document);
        return SettingsOrigin::Lost;
    }
    // In one step, so that a start that is cut off here finds one or the other.
    if (FileTools::copy(backup(), file())) stored_ = xml;
    return SettingsOrigin::Backup;
}

bool SettingsFile::save(const VardexDocument& document) {
    const ByteString xml = document.writeXml();
    if (xml == stored_) return true;
    const auto keys = PackKeys::local();
    if (!keys) return false;
    // Only a document that was read or written as a whole becomes the previous one.
    if (!stored_.isEmpty() && !PackedFile::write(backup(), *keys, stored_))
        writeLog(u"The previous settings could not be kept"_s);
    if (!PackedFile::write(file(), *keys, xml)) return false;
    stored_ = xml;
    return true;
}

}  // namespace vardex
