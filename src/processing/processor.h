#pragma once

#include <mutex>
#include <vector>

#include "frame/frame_road.h"
#include "runtime/registry.h"
#include "runtime/settings_kinds.h"
#include "runtime/settings_pair.h"

namespace vardex {

/// Looks at the frames of one source, on the source's thread, and decides which of them go to which
/// destinations. The kinds are IntervalTrigger, MotionDetector and RecordingPacer.
class Processor : public LiveObject {
public:
    /// `destinations` outlives the processor.
    explicit Processor(FrameTargets& destinations) : destinations_(&destinations) {}

    /// One frame of the source. A frame that fires goes to the destinations at once, addressed to
    /// them; a control frame is passed on to all of them, from any thread.
    ProcessorRequest step(VideoFrame& frame);

    void start() override;
    /// Tells the destinations that no more frames come.
    void requestStop() override;
    bool hasSameType(const SettingsNode& element) const override;
    void setSettings(const SettingsNode& element, bool applyNow) override;

protected:
    using Ids = std::vector<std::uint32_t>;

    /// What a kind decides, on the source's thread only.
    ///
    /// Builds the working state anew, and answers every destination that may get frames.
    virtual Ids load(const ProcessorSettingsNode& settings) = 0;
    /// True when the frame fires; its targets and events are set then.
    virtual bool process(VideoFrame& frame) = 0;
    /// Milliseconds from this frame to the next one that the processor wants.
    virtual std::int64_t period(std::int64_t frameTick) = 0;

    ProcessorSettingsNode latestSettings() const { return settings_.latest(); }

private:
    void reload();
    void handOver(const VideoFrame& frame);
    void sendControlFrame(const Ids& targets);

    SettingsPair<ProcessorSettingsNode> settings_;

    std::mutex stepping_;  ///< only ever tried: two sources may hold one processor for a moment
    std::uint32_t id_ = 0;
    bool on_ = false;
    bool wasOn_ = true;
    std::int64_t nextDueTick_ = 0;

    std::mutex link_;
    FrameTargets* destinations_;  ///< null once stopped
    Ids targets_;
};

}  // namespace vardex
