#include "platform/linux/gst_capture_backend.h"

#include "platform/linux/alsa_mixer.h"
#include "platform/linux/capture_pipeline.h"
#include "platform/linux/encoders.h"
#include "platform/linux/test_device.h"
#include "platform/linux/v4l2_device.h"

namespace vardex {

namespace {

constexpr int kLetGoLimitMs = 1000;

std::unique_ptr<VideoDevice> openDevice(const std::string& id,
                                        V4l2Device::StopAndChange stopAndChange = nullptr) {
    Gst::init();
    if (auto device = TestDevices::open(id)) return device;
    return std::make_unique<V4l2Device>(V4l2Api::system(), id, std::move(stopAndChange));
}

}  // namespace

GstCaptureBackend::GstCaptureBackend(std::shared_ptr<SoundCapture> sound)
    : sound_(std::move(sound)) {}

std::vector<DeviceInfo> GstCaptureBackend::devices(DeviceKind kind) {
    std::vector<DeviceInfo> devices;
    switch (kind) {
        case DeviceKind::VideoInput:
            devices = cameras_.devices();
            for (DeviceInfo& device : TestDevices::list()) devices.push_back(std::move(device));
            break;
        case DeviceKind::AudioInput:
            for (const String& name : sound_->deviceDescriptions())
                devices.push_back({name, name.toStdString()});
            break;
        case DeviceKind::VideoEncoder:
            return Encoders::list(Encoders::Kind::Video);
        case DeviceKind::AudioEncoder:
            return Encoders::list(Encoders::Kind::Audio);
    }
    return devices;
}

void GstCaptureBackend::onVideoDevicesChanged(std::function<void()> changed) {
    watch_ = std::make_unique<V4l2Watch>(std::move(changed));
}

std::unique_ptr<DeviceControls> GstCaptureBackend::controls(const std::string& id) {
    const String label = String::fromStdString(id);
    if (sound_->deviceDescriptions().contains(label))
        return std::make_unique<AlsaSoundControls>(label);
    return openDevice(id, [opened = opened_, id](const LiveVideo::Change& change) {
        const std::shared_ptr<LiveVideo> video = opened->of(id);
        return video && video->change(change);
    });
}

std::shared_ptr<LiveVideo> GstCaptureBackend::Opened::of(const std::string& id) {
    const std::lock_guard guard(mutex);
    return videos[id].lock();
}

std::unique_ptr<Pipeline> GstCaptureBackend::open(const PipelineSpec& spec, Failure& failure) {
    const std::shared_ptr<LiveVideo> last = opened_->of(spec.video);
    if (last && last->isStopping() && !last->stop(kLetGoLimitMs)) {
        failure = Failure::Hung;  // another try would only cost another thread
        return nullptr;
    }
    const std::shared_ptr<VideoDevice> device = openDevice(spec.video);
    if (!device->isPresent()) {
        failure = Failure::Gone;
        return nullptr;
    }
    std::shared_ptr<LiveVideo> video = LiveVideo::create(device, spec.format);
    if (!video) {
        failure = Failure::Refused;
        return nullptr;
    }
    failure = Failure::None;
    {
        const std::lock_guard guard(opened_->mutex);
        opened_->videos[spec.video] = video;
    }
    std::shared_ptr<SoundFeed> sound;
    if (!spec.audio.isEmpty())
        sound = std::make_shared<SoundFeed>(sound_, spec.audio, spec.playAudio);
    return std::make_unique<CapturePipeline>(std::move(video), std::move(sound), openFiles_);
}

std::unique_ptr<CaptureBackend> makeCaptureBackend() {
    return std::make_unique<GstCaptureBackend>(soundCapture());
}

}  // namespace vardex
