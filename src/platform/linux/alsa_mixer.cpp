#include "platform/linux/alsa_mixer.h"

#include "platform/linux/alsa_inputs.h"
#include "platform/mic_monitor.h"

namespace vardex {

namespace {

/// Each element has up to two controls: its volume and its switch.
constexpr std::uint32_t volumeId(std::size_t element) {
    return static_cast<std::uint32_t>(2 * element + 1);
}
constexpr std::uint32_t switchId(std::size_t element) { return volumeId(element) + 1; }

String nameOf(snd_mixer_elem_t* element) {
    return String::fromUtf8(snd_mixer_selem_get_name(element));
}

class AlsaMicMonitor : public MicMonitor {
public:
    bool isMuted(const String& microphone) override {
        const AlsaMixer mixer(microphone);
        snd_mixer_elem_t* element = playbackSwitch(mixer);
        int isHeard = 0;
        return !element ||
               snd_mixer_selem_get_playback_switch(element, SND_MIXER_SCHN_MONO, &isHeard) < 0 ||
               !isHeard;
    }
    bool setMuted(const String& microphone, bool muted) override {
        const AlsaMixer mixer(microphone);
        snd_mixer_elem_t* element = playbackSwitch(mixer);
        return element && snd_mixer_selem_set_playback_switch_all(element, !muted) >= 0;
    }

private:
    /// The switch between microphone and loudspeakers. Its capture switch would silence recordings.
    static snd_mixer_elem_t* playbackSwitch(const AlsaMixer& mixer) {
        for (snd_mixer_elem_t* element : mixer.elements())
            if (nameOf(element).contains(u"mic"_s, Qt::CaseInsensitive) &&
                snd_mixer_selem_has_playback_switch(element))
                return element;
        return nullptr;
    }
};

}  // namespace

AlsaMixer::AlsaMixer(const String& input) {
    for (const AlsaInput& each : alsaInputs())
        if (each.description == input && snd_mixer_open(&mixer_, 0) == 0) {
            if (snd_mixer_attach(mixer_, each.mixer.c_str()) < 0 ||
                snd_mixer_selem_register(mixer_, nullptr, nullptr) < 0 ||
                snd_mixer_load(mixer_) < 0) {
                snd_mixer_close(mixer_);
                mixer_ = nullptr;
            }
            return;
        }
}

AlsaMixer::~AlsaMixer() {
    if (mixer_) snd_mixer_close(mixer_);
}

std::vector<snd_mixer_elem_t*> AlsaMixer::elements() const {
    std::vector<snd_mixer_elem_t*> elements;
    if (mixer_)
        for (snd_mixer_elem_t* element = snd_mixer_first_elem(mixer_); element;
             element = snd_mixer_elem_next(element))
            elements.push_back(element);
    return elements;
}

std::vector<DeviceControls::PanelControl> AlsaSoundControls::panel(DevicePanel panel) {
    std::vector<PanelControl> controls;
    if (panel != DevicePanel::Sound) return controls;
    const std::vector<snd_mixer_elem_t*> elements = mixer_.elements();
    for (std::size_t i = 0; i < elements.size(); ++i) {
        snd_mixer_elem_t* element = elements[i];
        long least = 0, most = 0, volume = 0;
        if (snd_mixer_selem_has_capture_volume(element) &&
            snd_mixer_selem_get_capture_volume_range(element, &least, &most) >= 0 &&
            snd_mixer_selem_get_capture_volume(element, SND_MIXER_SCHN_MONO, &volume) >= 0)
            controls.push_back(
                {volumeId(i),
                 nameOf(element),
                 PanelControl::Type::Number,
                 {static_cast<int>(least), static_cast<int>(most), 1, static_cast<int>(most)},
                 static_cast<int>(volume),
                 {}});
        int isOn = 0;
        if (snd_mixer_selem_has_capture_switch(element) &&
            snd_mixer_selem_get_capture_switch(element, SND_MIXER_SCHN_MONO, &isOn) >= 0)
            controls.push_back(
                {switchId(i), nameOf(element), PanelControl::Type::Switch, {0, 1, 1, 1}, isOn, {}});
    }
    return controls;
}

bool AlsaSoundControls::setPanelControl(DevicePanel panel, std::uint32_t id, int value) {
    const std::vector<snd_mixer_elem_t*> elements = mixer_.elements();
    if (panel != DevicePanel::Sound) return false;
    for (std::size_t i = 0; i < elements.size(); ++i) {
        if (id == volumeId(i))
            return snd_mixer_selem_set_capture_volume_all(elements[i], value) >= 0;
        if (id == switchId(i))
            return snd_mixer_selem_set_capture_switch_all(elements[i], value) >= 0;
    }
    return false;
}

std::unique_ptr<MicMonitor> makeMicMonitor() { return std::make_unique<AlsaMicMonitor>(); }

}  // namespace vardex
