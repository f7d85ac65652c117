#include "app/updates/installed_components.h"

#include "runtime/files.h"
#include "runtime/paths.h"
#include "runtime/settings.h"

namespace vardex {

namespace {
constexpr Name kFile{u"installed.xml"};
constexpr Name kInstalled{u"Installed"}, kComponent{u"Component"};
constexpr Name kDate{u"date"}, kVersion{u"version"};
}  // namespace

InstalledComponents InstalledComponents::read(const String& versionFolder) {
    InstalledComponents installed;
    SettingsNode root = SettingsNode::make(kInstalled);
    if (!root.parseXml(FileTools::readFile(PathTools::join(versionFolder, kFile))))
        return installed;
    installed.date = DateTime::parse(root.attribute(kDate));
    for (const SettingsNode& component : root.childrenNamed(kComponent))
        installed.versions[component.name()] = component.attribute(kVersion);
    return installed;
}

bool InstalledComponents::write(const String& versionFolder) const {
    SettingsNode root = SettingsNode::make(kInstalled);
    root.setAttribute(kDate, date.format());
    for (auto it = versions.begin(); it != versions.end(); ++it) {
        SettingsNode component = SettingsNode::make(kComponent);
        component.setName(it.key());
        component.setAttribute(kVersion, it.value());
        root.appendChild(component);
    }
    return FileTools::writeFile(PathTools::join(versionFolder, kFile), root.writeXml());
}

}  // namespace vardex
