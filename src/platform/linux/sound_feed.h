#pragma once

#include <functional>
#include <mutex>
#include <vector>

#include "platform/sound_capture.h"
#include "runtime/thread.h"

namespace vardex {

/// Keeps sound in step with the clock: silence where a device gives nothing, nothing twice. So a
/// microphone may come late, go and return within one file.
class SteadySound {
public:
    SteadySound(const SoundFormat& format, std::int64_t startMs)
        : format_(format), startMs_(startMs) {}

    /// What to pass on for what was read until now.
    ByteString step(const ByteString& read, std::int64_t nowMs);
    /// The time of the first sample that the next step() gives.
    std::int64_t nextMs() const { return startMs_ + samples_ * 1000 / format_.sampleRate; }

private:
    SoundFormat format_;
    std::int64_t startMs_;
    std::int64_t samples_ = 0;
};

/// The sound that belongs to a device's pictures: heard live or not, and given to the files.
/// Opened only while somebody wants it; a sound device that is not there is tried again.
class SoundFeed : public std::enable_shared_from_this<SoundFeed> {
public:
    SoundFeed(std::shared_ptr<SoundCapture> capture, String device, bool play)
        : capture_(std::move(capture)), device_(std::move(device)), play_(play) {}

    static constexpr SoundFormat kFormat{.channels = 2, .sampleRate = 44100, .bytesPerSample = 2};

    /// Begins to play, when it is to be heard.
    void start();
    void stop();

    /// Gets all sound from now on, until it answers false. The time is that of tickMs().
    using Tap = std::function<bool(const ByteString& samples, std::int64_t capturedMs)>;
    void addTap(Tap tap);

private:
    void run(const StopToken& programEnds);
    void runThread();
    bool pass(const ByteString& samples, std::int64_t capturedMs);

    std::shared_ptr<SoundCapture> capture_;
    String device_;
    bool play_;
    std::stop_source stop_;

    std::mutex mutex_;
    std::vector<Tap> taps_;
    bool isRunning_ = false;
};

}  // namespace vardex
