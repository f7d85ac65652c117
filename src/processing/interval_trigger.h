#pragma once

#include "processing/interval_schedule.h"
#include "processing/processor.h"

namespace vardex {

/// What has its destinations on a schedule.
class ScheduledProcessor : public Processor {
public:
    using Processor::Processor;
    bool isEquivalent(const SettingsNode& element) const override;

protected:
    Ids load(const ProcessorSettings& settings) override;
    std::int64_t period(std::int64_t frameTick) override;

    /// Whom the next frame is for.
    const Ids& targets() const { return targets_; }

private:
    IntervalSchedule schedule_;
    Ids targets_;
    bool firstPeriod_ = true;
};

/// Hands each destination a frame whenever its interval has passed.
class IntervalTrigger : public ScheduledProcessor {
public:
    using ScheduledProcessor::ScheduledProcessor;

protected:
    bool process(VideoFrame& frame) override;
};

/// Hands on nothing: only has the source grab as often as the destinations want, which get their
/// frames in another way.
class RecordingPacer : public ScheduledProcessor {
public:
    using ScheduledProcessor::ScheduledProcessor;

protected:
    Ids load(const ProcessorSettings& settings) override;
    bool process(VideoFrame&) override { return false; }
};

}  // namespace vardex
