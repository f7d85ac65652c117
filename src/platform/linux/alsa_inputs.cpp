#include "platform/linux/alsa_inputs.h"

#include <alsa/asoundlib.h>

#include <algorithm>
#include <cstdlib>

#include "runtime/name.h"

namespace vardex {

namespace {

/// The input that the system's sound settings choose.
constexpr Name kDefaultDescription{u"Default"};
constexpr char kDefaultDevice[] = "default";

/// The library would write each refusal of a device to standard error.
void ignoreMessage(const char*, int, const char*, int, const char*, ...) {}

bool hasDefault() {
    void** hints = nullptr;
    if (snd_device_name_hint(-1, "pcm", &hints) != 0) return false;
    bool found = false;
    for (void** hint = hints; *hint && !found; ++hint) {
        char* name = snd_device_name_get_hint(*hint, "NAME");
        char* direction = snd_device_name_get_hint(*hint, "IOID");
        found = name && std::string(name) == kDefaultDevice &&
                (!direction || std::string(direction) == "Input");
        std::free(name);
        std::free(direction);
    }
    snd_device_name_free_hint(hints);
    return found;
}

/// The inputs of one sound card.
void addInputs(int card, std::vector<AlsaInput>& devices) {
    snd_ctl_t* control = nullptr;
    if (snd_ctl_open(&control, ("hw:" + std::to_string(card)).c_str(), SND_CTL_NONBLOCK) < 0)
        return;
    snd_ctl_card_info_t* cardInfo;
    snd_ctl_card_info_alloca(&cardInfo);
    snd_pcm_info_t* info;
    snd_pcm_info_alloca(&info);
    if (snd_ctl_card_info(control, cardInfo) == 0)
        for (int device = -1; snd_ctl_pcm_next_device(control, &device) == 0 && device >= 0;) {
            snd_pcm_info_set_device(info, static_cast<unsigned>(device));
            snd_pcm_info_set_subdevice(info, 0);
            snd_pcm_info_set_stream(info, SND_PCM_STREAM_CAPTURE);
            if (snd_ctl_pcm_info(control, info) < 0) continue;
            devices.push_back(
                {u"%1: %2"_s.arg(String::fromUtf8(snd_ctl_card_info_get_name(cardInfo)),
                                 String::fromUtf8(snd_pcm_info_get_name(info))),
                 "plughw:" + std::to_string(card) + "," + std::to_string(device),
                 "hw:" + std::to_string(card)});
        }
    snd_ctl_close(control);
}

}  // namespace

std::vector<AlsaInput> alsaInputs() {
    snd_lib_error_set_handler(ignoreMessage);
    std::vector<AlsaInput> devices;
    if (hasDefault()) devices.push_back({kDefaultDescription, kDefaultDevice, kDefaultDevice});
    for (int card = -1; snd_card_next(&card) == 0 && card >= 0;) addInputs(card, devices);

    // Two microphones of one make are told apart by a number.
    StringList names;
    for (const AlsaInput& device : devices) names.append(device.description);
    names = numberSameNames(names);
    for (std::size_t i = 0; i < devices.size(); ++i)
        devices[i].description = names[static_cast<int>(i)];
    return devices;
}

}  // namespace vardex
