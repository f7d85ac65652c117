#pragma once

#include <atomic>
#include <mutex>

#include "frame/frame_road.h"
#include "runtime/registry.h"
#include "runtime/settings_pair.h"
#include "settings/processor_settings.h"

namespace vardex {

/// Looks at the frames of one source, on the source's thread, and decides which of them go to which
/// destinations. The kinds are IntervalTrigger, MotionDetector and Pacer.
class Processor : public LiveObject {
public:
    /// `destinations` outlives the processor.
    explicit Processor(FrameTargets& destinations) : destinations_(&destinations) {}

    /// One frame of the source. When it fires, it goes to the destinations at once.
    ProcessorRequest step(const VideoFrame& frame);
    /// All destinations hear it. On any thread.
    void sourceStopped();

    void start() override;
    /// Tells the destinations that no more frames come, and keeps to it.
    void requestStop() override;
    bool hasSameType(const SettingsNode& element) const override;
    void setSettings(const SettingsNode& element, bool applyNow) override;

protected:
    // What the kinds decide, on the source's thread only.

    /// Builds the working state anew, and answers every destination that may get frames.
    virtual Ids load(const ProcessorSettings& settings) = 0;
    /// Whom the frame goes to; nobody: it did not fire.
    virtual Addressed process(const VideoFrame& frame) = 0;
    /// Milliseconds from this frame to the next one that is wanted.
    virtual std::int64_t period(std::int64_t frameTick) = 0;
    /// Before the first frame after the source had stopped for a while.
    virtual void onSourceBack() {}

    /// What the processor works by, or will from the next frame on.
    ProcessorSettings latestSettings() const { return settings_.latest(); }

private:
    void reload();
    void tellStopped();

    SettingsPair<ProcessorSettings> settings_;

    /// Never waited for: only while a source is being replaced can two threads step one processor.
    std::mutex stepping_;
    bool on_ = false;
    bool wasOn_ = true;
    std::int64_t nextDueTick_ = 0;
    std::atomic<bool> hasSourceStopped_{false};

    std::mutex link_;
    FrameTargets* destinations_;  ///< null once stopped
    Ids targets_;
};

}  // namespace vardex
