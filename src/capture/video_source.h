#pragma once

#include <memory>
#include <mutex>

#include "capture/device_operations.h"
#include "capture/processor_link.h"
#include "capture/source_context.h"
#include "frame/video_frame.h"
#include "runtime/registry.h"
#include "settings/source_settings.h"
#include "texts/text.h"

namespace vardex {

/// A running source: a thread that grabs pictures, turns, scales and marks them, hands them to the
/// source's processors, publishes them for previews and the web server, and waits for the next.
///
/// A source captures while it is switched on or watched by a preview; otherwise it idles and has
/// given its device back. Only one that is on and stands in the applied settings delivers to its
/// processors.
///
/// A kind of source implements grab() and what it needs of the hooks behind it, and stands with one
/// line in the table of source_factory.cpp.
class VideoSource : public LiveObject, public DeviceOperations {
public:
    explicit VideoSource(SourceContext context);
    ~VideoSource() override;

    // --- life, as the settings application sees it -----------------------------------------------

    void start() override;
    void startAgain() override {
        if (!thread_.isRunning()) start();
    }
    void requestStop() override;
    bool waitEnd(Milliseconds limit) override;
    bool hasSameType(const SettingsNode& element) const override;
    bool isEquivalent(const SettingsNode& element) const override;
    void setSettings(const SettingsNode& element, bool applyNow) override;
    void markPresent() override;

    /// Before start(): the source waits, for a second at most, until these have given back their
    /// devices, of which it may want one.
    void beginAfter(std::vector<std::shared_ptr<VideoSource>> ending) {
        ending_ = std::move(ending);
    }

    /// The newest settings, whether the source has taken them up or not.
    SourceSettings latestSettings() const { return settings_.latest(); }

    // --- pictures, on any thread -----------------------------------------------------------------
    //
    // Frames share their pictures: copying one costs nothing. On the GUI thread both copies answer
    // false until the pixels are there, which are made as soon as somebody has asked.

    void addPreviewUser();
    /// The number of previews that still watch.
    int dropPreviewUser();
    int previewUsers() const { return previewUsers_; }

    /// Raw: as grabbed, before it was turned, scaled and marked.
    enum class Stage { Published, Raw };
    /// The newest frame for a preview; false without a preview user.
    bool copyPreviewFrame(VideoFrame& frame, Stage stage = Stage::Published);
    /// The newest published frame, unless its tick count is `seen`. The GUI thread says in how
    /// large a room it shows the picture; none: it needs no pixels.
    bool copyPublishedFrame(VideoFrame& frame, std::int64_t seen = 0,
                            const QSize& room = Picture::kWhole);
    /// The source tries in vain to get its next picture, for some seconds or for a known reason:
    /// people should know.
    bool isSilent() const;
    /// Whether that is because the camera wants a name and password, or others than it got.
    virtual bool isLogInRefused() const { return false; }
    /// Why else it gives no pictures, where the source knows; null where it does not.
    virtual const Text* silenceReason() const { return nullptr; }
    /// What people read about a silent source; empty while there are pictures. `last`: when the
    /// last one came, if any did.
    String silenceText(DateTime last) const;

protected:
    // --- for the kinds; all on the source's thread -----------------------------------------------

    /// The next picture; null when there is none. Every wait in it takes `interrupt`, which ends it
    /// when the source is to stop or has something else to do (new settings, switched off).
    virtual PicturePtr grab(const StopToken& interrupt) = 0;

    /// The source begins to capture: take the device.
    virtual void onStart() {}
    /// Settings changed while the source captures. Reopen a device only when they ask for it.
    virtual void onSettingsApplied(const SourceSettings& /*previous*/) {}
    /// The source no longer captures: give back what onStart took. Also called before the thread
    /// ends.
    virtual void onIdle() {}
    /// What the processors want next; called after each frame that was delivered.
    virtual void afterDelivery(const std::vector<ProcessorRequest>& /*requests*/) {}

    /// How long to wait after a picture. By default the source's interval, longer when nobody
    /// watches and no processor needs the next frame that soon.
    virtual Milliseconds requestedInterval(const std::vector<ProcessorRequest>& requests) const;
    /// How long to wait when there was no picture; short for kinds whose grab waits itself.
    virtual Milliseconds intervalWithoutPicture() const { return interval(); }

    /// One period of work: grab, deliver, publish, wait.
    virtual void captureStep();
    // Its pieces, for a kind with a step of its own.
    VideoFrame grabFrame();  ///< not valid when there was no picture
    std::vector<ProcessorRequest> deliverFrame(const VideoFrame& frame);
    void publishFrame(const VideoFrame& frame);
    /// Ends early when the source has something else to do.
    void waitNext(Milliseconds time);

    const SourceContext& context() const { return context_; }
    SourceSettings settings() const { return settings_.current(); }
    Milliseconds interval() const { return interval_; }
    /// Whether frames go to the processors now.
    bool isDelivering() const;
    /// Ends the wait between two pictures and the one inside grab(). On any thread.
    void wake();

private:
    void run();
    void waitForDevices();
    bool isCapturing() const;
    QSize wishedRoom() const;
    void takeSettings();
    void forgetPictures();
    void logSilence(bool isSilent);
    void logReason(const Text* reason);
    static bool handOut(const VideoFrame& newest, VideoFrame& frame, const QSize& room);
    void renewInterrupt();
    void endWait();

    SourceContext context_;
    SettingsPair<SourceSettings> settings_;
    ProcessorLink processors_;
    Milliseconds interval_{0};

    std::vector<std::shared_ptr<VideoSource>> ending_;  ///< see beginAfter
    bool capturing_ = false;                            ///< between onStart and onIdle
    bool isSilenceLogged_ = false;
    const Text* loggedReason_ = nullptr;

    std::atomic<int> previewUsers_{0};
    const std::shared_ptr<PixelWishes> wishes_ = std::make_shared<PixelWishes>();
    std::atomic<std::int64_t> waitsSince_{0};  ///< tick of the first try since the last picture

    std::mutex frameMutex_;
    VideoFrame publishedFrame_, rawFrame_;

    // Why the thread's pause ended.
    std::atomic<bool> attention_{false};
    std::mutex interruptMutex_;
    std::stop_source interrupt_;

    Thread thread_;
};

/// Makes a source that is stopped before anything of it is destroyed.
template <class Source>
std::shared_ptr<VideoSource> makeSource(const SourceContext& context) {
    return {new Source(context), [](VideoSource* source) {
                source->requestStop();
                while (!source->waitEnd(std::chrono::seconds(1))) {
                }
                delete source;
            }};
}

}  // namespace vardex
