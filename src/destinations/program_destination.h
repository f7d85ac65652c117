#pragma once

#include <atomic>

#include "destinations/command_text.h"
#include "destinations/sending_destination.h"
#include "frame/picture_interval.h"

namespace vardex {

/// Runs a program for a frame, at most once a second, or opens a document. While the program runs,
/// the newest frame waits for its turn.
class ProgramDestination : public SendingDestination {
public:
    using SendingDestination::SendingDestination;

protected:
    bool acceptFrame(const AddressedFrame& frame) override;
    void execute(const AddressedFrame& frame, const PreparedPicture& picture) override;
    /// The camera may fall silent during a motion.
    std::optional<Milliseconds> idle() override;
    /// Tells the program of the end of a motion that no frame will end.
    void deactivate() override;

private:
    void tell(const AddressedFrame& frame);
    /// False if it did not start. Waits until it has ended.
    bool run(const CommandText& command, const StringMap& values, const StopToken& stop) const;
    /// The values of the command's placeholders: {picture} the picture's path in the archive, which
    /// is not known yet, {source} the source's name, {time}, and {motion} 0 at a motion's start,
    /// then the milliseconds since, "end" at its end, "none" without one.
    static StringMap valuesOf(const AddressedFrame& frame);

    /// The picture's path in the archive; empty if it is not there in time.
    String waitFor(ArchivedPath& picture, const StopToken& stop);

    /// Whether the command wants to know that this frame ends a motion.
    bool tellsMotionEnd(const AddressedFrame& frame) const;

    PictureInterval starts_;
    bool isEndDue_ = false;        ///< the program was last told of a motion that was going on
    String movesAt_;               ///< the source of that motion
    std::int64_t silentFrom_ = 0;  ///< the tick at which the motion is over if no frame comes
    DiskQuestion archiveDisk_;
    std::atomic<std::int64_t> runsSince_{0};  ///< a tick; 0: no program runs
    std::int64_t toldOf_ = 0;                 ///< the run that the user has been told of
};

}  // namespace vardex
