#include "capture/source_registry.h"

#include "capture/source_factory.h"
#include "runtime/log.h"

namespace vardex {

SourceRegistry::Pointer SourceRegistry::create(const SettingsNode& element) {
    return SourceFactory::create(element, context_);
}

std::uint32_t SourceRegistry::acquirePreview(const SourceSettings& element) {
    std::uint32_t id = findSourceForDevice(element);
    if (id == 0) {
        // An edited element may still have the id of the source that runs with its old settings.
        constexpr std::uint32_t kFirstPreviewId = 0x40000000;
        id = element.id();
        if (id == 0 || find(id)) id = kFirstPreviewId;
        while (find(id)) ++id;
        SettingsNode own = element.clone();
        own.setId(id);
        if (!addFromSettings(own, tickMs())) return 0;
    }
    const Pointer source = find(id);
    source->addPreviewUser();
    logDebug(QStringLiteral("Source %1 has %2 previews").arg(id).arg(source->previewUsers()));
    return id;
}

void SourceRegistry::releasePreview(std::uint32_t id) {
    const Pointer source = find(id);
    if (source && source->dropPreviewUser() == 0 && !source->presentMark) remove(id);
}

bool SourceRegistry::copyPreviewFrame(std::uint32_t id, VideoFrame& frame,
                                      VideoSource::Stage stage) const {
    const Pointer source = find(id);
    return source && source->copyPreviewFrame(frame, stage);
}

bool SourceRegistry::copyPublishedFrame(std::uint32_t id, VideoFrame& frame,
                                        std::int64_t seen) const {
    const Pointer source = find(id);
    return source && source->copyPublishedFrame(frame, seen);
}

std::uint32_t SourceRegistry::findSourceForDevice(const SourceSettings& element) const {
    for (const auto& [id, source] : objects())
        if (SourceFactory::isSameDevice(source->latestSettings(), element)) return id;
    return 0;
}

StringList SourceRegistry::devicesInUse() const {
    StringList addresses;
    for (const auto& [id, source] : objects()) {
        const SourceSettings settings = source->latestSettings();
        if (settings.kind() == SourceKinds::device) addresses.append(settings.sourceAddress());
    }
    return addresses;
}

std::shared_ptr<DeviceOperations> SourceRegistry::device(std::uint32_t id) const {
    static const auto none = std::make_shared<DeviceOperations>();
    if (const Pointer source = find(id)) return source;
    return none;
}

void SourceRegistry::checkDevicesPresent() const {
    for (const Entry& entry : objects()) entry.second->checkDevicePresent();
}

}  // namespace vardex
