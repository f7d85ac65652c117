#pragma once

#include "processing/intervals.h"
#include "processing/processor.h"

namespace vardex {

/// Hands each destination its frames at intervals of its own.
class IntervalProcessor : public Processor {
public:
    using Processor::Processor;
    bool isEquivalent(const SettingsNode& element) const override;

protected:
    Ids load(const ProcessorSettings& settings) override;
    std::int64_t period(std::int64_t frameTick) override;

    /// Whom the next frame is for.
    const Ids& targets() const { return targets_; }

private:
    Intervals intervals_;
    Ids targets_;
    bool firstPeriod_ = true;
};

/// Hands each destination a frame whenever its interval has passed.
class IntervalTrigger : public IntervalProcessor {
public:
    using IntervalProcessor::IntervalProcessor;

protected:
    Addressed process(const VideoFrame& frame) override;
};

/// Hands on nothing: only has the source grab as often as the destinations want, which get their
/// frames in another way.
class Pacer : public IntervalProcessor {
public:
    using IntervalProcessor::IntervalProcessor;

protected:
    Ids load(const ProcessorSettings& settings) override;
    Addressed process(const VideoFrame&) override { return {}; }
};

}  // namespace vardex
