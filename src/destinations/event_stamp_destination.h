#pragma once

#include "destinations/destination.h"
#include "destinations/event_counts.h"

namespace vardex {

/// Counts the motions that are reported to it, and writes the counts on the first picture of each,
/// which then goes into the archive. The counts survive a restart.
class EventStampDestination : public Destination {
public:
    using Destination::Destination;

protected:
    bool wantsMotionEnd() const override { return true; }
    /// Only a motion's first frame gives a picture.
    PicturePtr preparePicture(const AddressedFrame& frame) override;
    void execute(const AddressedFrame&, const PreparedPicture&) override {}

private:
    std::optional<EventCounts> counts_;  ///< loaded for the first motion
};

}  // namespace vardex
