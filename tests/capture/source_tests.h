#pragma once

#include <mutex>
#include <vector>

#include "capture/source_registry.h"
#include "settings/processor_settings.h"
#include "support/wait_until.h"

/// What the tests of all kinds of sources need.
namespace vardex {

/// In place of real processors: remembers what reaches them, and answers as it is told.
class SeenFrames : public FrameProcessors {
public:
    std::vector<ProcessorRequest> deliver(VideoFrame& frame) override {
        const std::lock_guard guard(mutex_);
        frames_.push_back(frame);
        return answers_;
    }
    void answer(std::vector<ProcessorRequest> requests) {
        const std::lock_guard guard(mutex_);
        answers_ = std::move(requests);
    }

    std::vector<VideoFrame> pictures() const { return framesWith(0); }
    /// The news that a source has stopped.
    std::vector<VideoFrame> controls() const { return framesWith(1); }
    VideoFrame last() const {
        const std::lock_guard guard(mutex_);
        return frames_.empty() ? VideoFrame() : frames_.back();
    }
    bool waitForPictures(std::size_t count, Milliseconds limit = std::chrono::seconds(10)) const {
        return waitUntil([&] { return pictures().size() >= count; }, limit);
    }

private:
    std::vector<VideoFrame> framesWith(int control) const {
        const std::lock_guard guard(mutex_);
        std::vector<VideoFrame> frames;
        for (const VideoFrame& frame : frames_)
            if (frame.control == control) frames.push_back(frame);
        return frames;
    }

    mutable std::mutex mutex_;
    std::vector<VideoFrame> frames_;
    std::vector<ProcessorRequest> answers_;
};

/// A source that is switched on, with one processor of the id `id` × 100 and 20 ms between
/// pictures.
inline SourceSettings sourceElement(const String& kind, const String& address,
                                    std::uint32_t id = 1) {
    SourceSettings element;
    element.ensureDefault();
    element.setId(id);
    element.setKind(kind);
    element.setAddress(address);
    element.setName(u"Source %1"_s.arg(id));
    element.setOn(true);
    element.setCaptureInterval(20);
    auto processor = ensureChildOf<ProcessorSettings>(element);
    processor.setId(id * 100);
    processor.setKind(ProcessorKinds::interval);
    processor.setOn(true);
    return element;
}

/// The registry with one context, as the program has it, and processors that remember.
struct SourceTest {
    explicit SourceTest(SourceContext given = {}) : context(std::move(given)) {
        context.processors = processors;
        if (!context.events) context.events = std::make_shared<EventQueue>();
        if (!context.archiveSettings)
            context.archiveSettings = std::make_shared<SettingsPair<ArchiveSettings>>();
        sources = std::make_unique<SourceRegistry>(context);
    }
    ~SourceTest() { sources->clear(); }

    /// As the settings application does it.
    std::shared_ptr<VideoSource> add(const SourceSettings& element) {
        const auto source = sources->addFromSettings(element, tickMs());
        if (source) source->markPresent();
        return source;
    }

    std::shared_ptr<SeenFrames> processors = std::make_shared<SeenFrames>();
    SourceContext context;
    std::unique_ptr<SourceRegistry> sources;
};

}  // namespace vardex
