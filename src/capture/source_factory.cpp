#include "capture/source_factory.h"

#include <algorithm>

#include "capture/device/board_input_source.h"
#include "capture/device/device_source.h"
#include "capture/device/first_device_source.h"
#include "capture/network/camera_rotation_source.h"
#include "capture/picture_file_source.h"
#include "capture/plugin_source.h"
#include "capture/screen_source.h"
#include "capture/still_device_source.h"
#include "runtime/log.h"

namespace vardex::SourceFactory {

namespace {

struct Maker {
    Name kind;
    std::shared_ptr<VideoSource> (*make)(const SourceContext& context);
};

constexpr Maker kMakers[] = {
    {SourceKinds::device, makeSource<DeviceSource>},
    {SourceKinds::deviceInput, makeSource<BoardInputSource>},
    {SourceKinds::deviceLegacy, makeSource<FirstDeviceSource>},
    {SourceKinds::deviceStill, makeSource<StillDeviceSource>},
    {SourceKinds::network, makeSource<NetworkCameraSource>},
    {SourceKinds::networkModel, makeSource<ModelCameraSource>},
    {SourceKinds::networkRotation, makeSource<CameraRotationSource>},
    {SourceKinds::networkFound, makeSource<ModelCameraSource>},
    {SourceKinds::file, makeSource<PictureFileSource>},
    {SourceKinds::plugin, makeSource<PluginSource>},
    {SourceKinds::screen, makeSource<ScreenSource>},
};
static_assert(hasAllLines(kMakers, &Maker::kind, SourceKinds::all),
              "a kind of source lacks its line in capture/source_factory.cpp");

}  // namespace

std::shared_ptr<VideoSource> create(const SettingsNode& element, const SourceContext& context) {
    const String kind = element.kind();
    const auto* maker =
        std::ranges::find_if(kMakers, [&](const Maker& each) { return kind == each.kind; });
    if (maker == std::end(kMakers)) {
        writeLog(u"The source \"%1\" does not run, because its type is unknown: \"%2\""_s.arg(
            element.name(), kind));
        return nullptr;
    }
    std::shared_ptr<VideoSource> source = maker->make(context);
    source->setSettings(element, true);
    return source;
}

}  // namespace vardex::SourceFactory
