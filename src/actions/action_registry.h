#pragma once

#include "actions/action.h"
#include "frame/frame_road.h"

namespace vardex {

/// The running destinations. Each kind is one entry in the table of action_registry.cpp.
class ActionRegistry : public ObjectRegistry<Action>, public FrameTargets {
public:
    explicit ActionRegistry(ActionContext context) : context_(std::move(context)) {}

    /// Hands the frame, or the news that a processor stopped, to each destination that it names.
    void deliver(const VideoFrame& frame) override;

protected:
    Pointer create(const SettingsNode& element) override;

private:
    const ActionContext context_;
};

}  // namespace vardex
