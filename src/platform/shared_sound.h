#pragma once

#include <map>
#include <mutex>

#include "platform/sound_capture.h"

namespace vardex {

/// Lets the whole program hear a microphone that opens only once: every reader gets all of its
/// sound from the moment on at which it came.
class SharedSound : public SoundCapture {
public:
    explicit SharedSound(std::unique_ptr<SoundCapture> devices) : devices_(std::move(devices)) {}

    StringList deviceDescriptions() override { return devices_->deviceDescriptions(); }
    std::unique_ptr<SoundStream> open(const String& description,
                                      const SoundFormat& format) override;

private:
    class Input;
    class Reader;

    const std::unique_ptr<SoundCapture> devices_;
    std::mutex mutex_;  ///< held while a device opens, so that two who come at once share it
    std::map<String, std::weak_ptr<Input>> inputs_;
};

}  // namespace vardex
