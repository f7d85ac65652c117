#include "capture/source_registry.h"

#include "capture/device/boards.h"
#include "capture/source_factory.h"
#include "runtime/log.h"

namespace vardex {

/// Whether two sources capture the same thing.
static bool isSameDevice(const SourceSettings& a, const SourceSettings& b) {
    const Key* captured = SourceKind::of(a.kind()).captured;
    return a.kind() == b.kind() && (!captured || a.attribute(*captured) == b.attribute(*captured));
}

SourceRegistry::SourceRegistry(SourceContext context) : context_(std::move(context)) {
    if (context_.devices) context_.boards = std::make_shared<Boards>(context_.devices);
}

SourceRegistry::Pointer SourceRegistry::create(const SettingsNode& element) {
    Pointer source = SourceFactory::create(element, context_);
    if (!source) return nullptr;
    std::erase_if(ending_, [](const auto& old) { return old.expired(); });
    std::vector<Pointer> ending;
    for (const auto& old : ending_)
        if (Pointer still = old.lock()) ending.push_back(std::move(still));
    source->beginAfter(std::move(ending));
    return source;
}

std::uint32_t SourceRegistry::acquirePreview(const SourceSettings& element) {
    std::uint32_t id = findSourceForDevice(element);
    Pointer source = find(id);
    SettingsNode own = element.clone();
    if (!source) {
        // An edited element may still have the id of the source that runs with its old settings.
        constexpr std::uint32_t kFirstPreviewId = 0x40000000;
        id = element.id();
        if (id == 0 || find(id)) id = kFirstPreviewId;
        while (find(id)) ++id;
        own.setId(id);
        source = addFromSettings(own);
        if (!source) return 0;
    } else if (!source->presentMark) {
        own.setId(id);
        if (!source->isEquivalent(own)) source->setSettings(own, false);
    }
    source->addPreviewUser();
    logDebug(u"Previews of source %1: %2"_s.arg(id).arg(source->previewUsers()));
    return id;
}

void SourceRegistry::releasePreview(std::uint32_t id) {
    const Pointer source = find(id);
    if (!source || source->dropPreviewUser() > 0 || source->presentMark) return;
    ending_.push_back(source);
    stopAndRelease(take({id}), Milliseconds(0));
}

bool SourceRegistry::copyPreviewFrame(std::uint32_t id, VideoFrame& frame,
                                      VideoSource::Stage stage) const {
    const Pointer source = find(id);
    return source && source->copyPreviewFrame(frame, stage);
}

bool SourceRegistry::copyPublishedFrame(std::uint32_t id, VideoFrame& frame, std::int64_t seen,
                                        const QSize& room) const {
    const Pointer source = find(id);
    return source && source->copyPublishedFrame(frame, seen, room);
}

std::uint32_t SourceRegistry::findSourceForDevice(const SourceSettings& element) const {
    for (const auto& [id, source] : objects())
        if (isSameDevice(source->latestSettings(), element)) return id;
    return 0;
}

StringList SourceRegistry::devicesInUse() const {
    StringList addresses;
    for (const auto& [id, source] : objects()) {
        const SourceSettings settings = source->latestSettings();
        if (settings.kind() == SourceKinds::device) addresses.append(settings.address());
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
