#include "capture/device/recording_target.h"

#include "archive/archive_paths.h"
#include "runtime/paths.h"

namespace vardex {

namespace {

String firstNotEmpty(const StringList& texts) {
    for (const String& text : texts)
        if (!text.isEmpty()) return text;
    return {};
}

String fileNameFor(DateTime time) {
    return time.format().replace(u':', u'-').replace(u' ', u'_') + u'.' +
           String(Extensions::deviceVideo);
}

}  // namespace

RecordingTarget RecordingTarget::find(const SourceSettingsNode& source) {
    for (const ProcessorSettingsNode& processor : source.processorNodes()) {
        if (!processor.isOn()) continue;
        for (const ActionSettingsNode& action : processor.listItems()) {
            if (!action.isOn() || action.typeName() != ActionKinds::videoDevice) continue;
            RecordingTarget target;
            target.onMotion = processor.typeName() == ProcessorKinds::motion;
            target.folder =
                target.onMotion
                    ? firstNotEmpty({action.dataFolder(),
                                     ArchivePaths::dataFolder(ArchiveKind::Motion, source.name())})
                    : firstNotEmpty(
                          {action.captureFolder(), action.dataFolder(),
                           ArchivePaths::dataFolder(ArchiveKind::Continuous, source.name())});
            target.isTemplate = target.folder == action.dataFolder();
            target.videoEncoder = action.videoCompressor();
            target.audioEncoder = action.audioCompressor();
            target.processorId = processor.id();
            return target;
        }
    }
    return {};
}

String RecordingTarget::filePath(PathTemplate& templates, DateTime now) const {
    if (!isSet()) return {};
    if (!isTemplate)
        return PathTools::combine(
            PathTools::combine(folder, ArchivePaths::dateTimeTextToPath(now.format())),
            fileNameFor(now));

    // What a template is made of may come from outside; it never climbs out of its folder.
    StringList parts = templates.expand(folder, now).split(u'/');
    parts.removeAll(QStringLiteral(".."));
    String path = parts.join(u'/');
    if (PathTools::fileNameOf(path).isEmpty()) return path + fileNameFor(now);
    if (PathTools::extensionOf(path).isEmpty()) path += u'.' + String(Extensions::deviceVideo);
    return path;
}

}  // namespace vardex
