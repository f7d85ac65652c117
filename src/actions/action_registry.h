#pragma once

#include "actions/action.h"
#include "frame/frame_road.h"

namespace vardex {

/// The running destinations. Each kind is one entry in the table of action_registry.cpp.
class ActionRegistry : public ObjectRegistry<Action>, public FrameDestinations {
public:
    explicit ActionRegistry(ActionContext context) : context_(std::move(context)) {}

    void deliver(const Addressed& destinations, const VideoFrame& frame) override;
    void stopped(const Ids& destinations) override;

protected:
    Pointer create(const SettingsNode& element) override;

private:
    const ActionContext context_;
};

}  // namespace vardex
