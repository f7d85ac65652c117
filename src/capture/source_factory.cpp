#include "capture/source_factory.h"

#include "capture/device/direct_show_source.h"
#include "capture/device/hub_source.h"
#include "capture/device/vfw_source.h"
#include "capture/network/camera_rotation_source.h"
#include "capture/picture_file_source.h"
#include "capture/plugin_source.h"
#include "capture/screen_source.h"
#include "capture/wia_source.h"

namespace vardex::SourceFactory {

namespace {

/// What makes two sources of a kind capture the same thing.
enum class Same { Address, UrlList, Always };

struct SourceKind {
    Name name;
    std::shared_ptr<VideoSource> (*create)(const SourceContext& context);
    Same same;
};

constexpr SourceKind kKinds[] = {
    {SourceKinds::device, makeSource<DirectShowSource>, Same::Address},
    {SourceKinds::deviceInput, makeSource<HubSource>, Same::Address},
    {SourceKinds::deviceLegacy, makeSource<VfwSource>, Same::Always},
    {SourceKinds::deviceStill, makeSource<WiaSource>, Same::Address},
    {SourceKinds::network, makeSource<NetworkCameraSource>, Same::Address},
    {SourceKinds::networkModel, makeSource<ModelCameraSource>, Same::UrlList},
    {SourceKinds::networkRotation, makeSource<CameraRotationSource>, Same::UrlList},
    {SourceKinds::networkFound, makeSource<FoundCameraSource>, Same::UrlList},
    {SourceKinds::file, makeSource<PictureFileSource>, Same::Address},
    {SourceKinds::plugin, makeSource<PluginSource>, Same::Address},
    {SourceKinds::screen, makeSource<ScreenSource>, Same::Always},
};

const SourceKind* findKind(const SettingsNode& element) {
    for (const SourceKind& kind : kKinds)
        if (element.typeName() == kind.name) return &kind;
    return nullptr;
}

}  // namespace

std::shared_ptr<VideoSource> create(const SettingsNode& element, const SourceContext& context) {
    const SourceKind* kind = findKind(element);
    if (!kind) return nullptr;
    std::shared_ptr<VideoSource> source = kind->create(context);
    source->setSettings(element, true);
    return source;
}

bool isSameDevice(const SourceSettingsNode& settings, const SourceSettingsNode& element) {
    const SourceKind* kind = findKind(element);
    if (!kind || settings.typeName() != kind->name) return false;
    switch (kind->same) {
        case Same::Address:
            return settings.sourceAddress() == element.sourceAddress();
        case Same::UrlList:
            return settings.sourceUrlList() == element.sourceUrlList();
        case Same::Always:
            break;
    }
    return true;
}

}  // namespace vardex::SourceFactory
