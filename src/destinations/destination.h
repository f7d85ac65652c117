#pragma once

#include <optional>

#include "archive/archive_paths.h"
#include "archive/reported_disk.h"
#include "destinations/archived_path.h"
#include "destinations/destination_context.h"
#include "destinations/latest_frame_slot.h"
#include "destinations/prepared_picture.h"
#include "frame/picture_interval.h"
#include "runtime/live_objects.h"
#include "runtime/settings_pair.h"
#include "settings/destination_settings.h"

namespace vardex {

/// A destination: takes the newest frame addressed to it, on a thread of its own, and does one
/// thing with its picture. Make one with makeDestination().
///
/// A kind overrides execute(), and any other step that it does differently. All of that runs on the
/// destination's thread, so it needs no locks.
class Destination : public LiveObject {
public:
    explicit Destination(const DestinationContext& context);

    /// For the sources' threads: never waits.
    void deliver(const AddressedFrame& frame);
    /// No more frames will come for a while. The destination learns this after the last one.
    void senderStopped();

    void start() override;
    void startAgain() override {
        if (!thread_.isRunning()) start();
    }
    void requestStop() override;
    bool waitEnd(Milliseconds limit) override { return thread_.waitEnd(limit); }
    void stopAndWait();

    bool hasSameKind(const SettingsNode& element) const override;
    bool isEquivalent(const SettingsNode& /*element*/) const override { return false; }
    void setSettings(const SettingsNode& element, bool applyNow) override;

protected:
    /// The kind's own work, with a picture that has passed all the steps below.
    ///
    /// While it works, a newer frame replaces the one that waits. So a motion's first frame
    /// (MotionEvent::Kind::Started) may never come here: to do something once for each motion,
    /// compare the times of the events.
    virtual void execute(const AddressedFrame& frame, const PreparedPicture& picture) = 0;

    // The steps before that, in the order in which they are called for a frame:
    /// Most kinds skip the frame that ends a motion if their settings say so.
    virtual bool wantsMotionEnd() const { return settings().motionEndFrame(); }
    /// Lets one picture of a motion through in each interval. All others already come at intervals.
    virtual bool acceptFrame(const AddressedFrame& frame);
    /// Scales and marks the picture. Returns the camera's own if there is nothing to do, and null
    /// for a damaged one.
    virtual PicturePtr preparePicture(const AddressedFrame& frame);
    /// Puts the picture into the photo archive, unless the settings say otherwise.
    virtual void archivePicture(const AddressedFrame& frame, const PreparedPicture& picture);

    // Around the frames:
    virtual void onSettingsApplied() {}
    /// The destination was switched off, its processor stopped, or the thread is about to end.
    virtual void deactivate() {}
    virtual void onThreadEnd() {}
    /// Called when there is no frame. Returns when to call it again if none comes; `nullopt`: not
    /// before a frame or new settings.
    virtual std::optional<Milliseconds> idle() { return std::nullopt; }

    // For the kinds:
    const DestinationContext& context() const { return context_; }
    DestinationSettings settings() const { return settings_.current(); }
    /// For other threads: includes settings that are not applied yet.
    DestinationSettings latestSettings() const { return settings_.latest(); }
    bool isStopRequested() const { return thread_.isStopRequested(); }
    StopToken stopToken() const { return thread_.stopToken(); }
    /// The archive folder for the frame's recording: pictures of a motion are together, ten minutes
    /// at a time from its beginning, a video is under the time at which it begins.
    String archiveFolder(const AddressedFrame& frame, ArchiveMedia media) const;
    /// Of the picture that the archive step saves for this frame.
    const std::shared_ptr<ArchivedPath>& archivedPath() const { return archivedPath_; }
    /// Something of the frame's source that is saved there.
    ReportedDisk::Item itemOf(const AddressedFrame& frame, const String& path) const;
    /// The archive's disk and folder, the same ones for as long as a frame is processed.
    ReportedDisk& archive() { return archive_; }
    const String& archiveRoot() const { return archiveRoot_; }
    /// The frame's picture at that percentage of its size, with the marks. Decoded no larger than
    /// needed; null if it is damaged.
    PicturePtr drawPicture(const AddressedFrame& frame, int percent) const;

private:
    void run();
    void followArchive();
    void rest();
    template <class Work>
    void attempt(Work work);
    void processFrame(const AddressedFrame& frame);

    const DestinationContext context_;
    SettingsPair<DestinationSettings> settings_;
    LatestFrameSlot slot_;
    PictureInterval interval_;
    std::shared_ptr<ArchivedPath> archivedPath_;
    ReportedDisk archive_;
    String archiveRoot_;
    bool hasFailed_ = false;
    Thread thread_;
};

/// When the last pointer is gone, the thread ends before any member is destroyed.
template <class Kind>
std::shared_ptr<Kind> makeDestination(const DestinationContext& context) {
    return {new Kind(context), [](Kind* destination) {
                destination->stopAndWait();
                delete destination;
            }};
}

}  // namespace vardex
