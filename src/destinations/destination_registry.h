#pragma once

#include "destinations/destination.h"
#include "frame/frame_receivers.h"

namespace vardex {

/// The running destinations. Each kind is one entry in the table of destination_registry.cpp.
class DestinationRegistry : public ObjectRegistry<Destination>, public FrameDestinations {
public:
    explicit DestinationRegistry(DestinationContext context) : context_(std::move(context)) {}

    void deliver(const Addressed& destinations, const VideoFrame& frame) override;
    void stopped(const Ids& destinations) override;

protected:
    Pointer create(const SettingsNode& element) override;

private:
    const DestinationContext context_;
};

}  // namespace vardex
