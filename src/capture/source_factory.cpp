#include "capture/source_factory.h"

#include "capture/device/board_input_source.h"
#include "capture/device/device_source.h"
#include "capture/device/first_device_source.h"
#include "capture/network/camera_rotation_source.h"
#include "capture/picture_file_source.h"
#include "capture/plugin_source.h"
#include "capture/screen_source.h"
#include "capture/still_device_source.h"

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
    {SourceKinds::device, makeSource<DeviceSource>, Same::Address},
    {SourceKinds::deviceInput, makeSource<BoardInputSource>, Same::Address},
    {SourceKinds::deviceLegacy, makeSource<FirstDeviceSource>, Same::Always},
    {SourceKinds::deviceStill, makeSource<StillDeviceSource>, Same::Address},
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
        if (element.kind() == kind.name) return &kind;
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

bool isSameDevice(const SourceSettings& settings, const SourceSettings& element) {
    const SourceKind* kind = findKind(element);
    if (!kind || settings.kind() != kind->name) return false;
    switch (kind->same) {
        case Same::Address:
            return settings.address() == element.address();
        case Same::UrlList:
            return settings.urls() == element.urls();
        case Same::Always:
            break;
    }
    return true;
}

}  // namespace vardex::SourceFactory
