#pragma once

#include <optional>

#include "actions/action_context.h"
#include "actions/latest_frame_slot.h"
#include "actions/prepared_picture.h"
#include "archive/archive_paths.h"
#include "archive/patient_disk.h"
#include "archive/recording_report.h"
#include "frame/picture_interval.h"
#include "runtime/registry.h"
#include "runtime/settings_pair.h"
#include "settings/action_settings.h"

namespace vardex {

/// A destination: takes the newest frame addressed to it, on a thread of its own, and does one
/// thing with its picture. Make one with makeAction().
///
/// A kind overrides execute() and whatever else it does differently. All of that runs on the
/// action's thread, so it needs no locks.
class Action : public LiveObject {
public:
    explicit Action(const ActionContext& context);

    /// For the sources' threads: never waits.
    void deliver(const ActionFrame& frame);
    /// No more frames come for a while; it hears so behind the last one.
    void senderStopped();

    void start() override;
    void startAgain() override {
        if (!thread_.isRunning()) start();
    }
    void requestStop() override;
    bool waitEnd(Milliseconds limit) override { return thread_.waitEnd(limit); }
    void stopAndWait();

    bool hasSameType(const SettingsNode& element) const override;
    bool isEquivalent(const SettingsNode& /*element*/) const override { return false; }
    void setSettings(const SettingsNode& element, bool applyNow) override;

protected:
    /// What the kind does with a picture that came through everything below.
    virtual void execute(const ActionFrame& frame, const PreparedPicture& picture) = 0;

    // In the order in which they are called for a frame:
    /// Most kinds leave the frame that ends a motion out when their settings say so.
    virtual bool wantsMotionEnd() const { return settings().motionEndFrame(); }
    /// Lets one picture of a motion through in each interval. Others were sent at intervals.
    virtual bool acceptFrame(const ActionFrame& frame);
    /// Scales and marks the picture; the camera's own when there is nothing to do. Null for a
    /// damaged one.
    virtual PicturePtr preparePicture(const ActionFrame& frame);
    /// Puts the picture into the photo archive, unless the settings say otherwise.
    virtual void beforeExecute(const ActionFrame& frame, const PreparedPicture& picture);

    // Around the frames:
    virtual void onSettingsApplied() {}
    /// The action was switched off, its processor stopped, or the thread is about to end.
    virtual void deactivate() {}
    virtual void onThreadEnd() {}
    /// Called when there is no frame. The answer says when to call again if none comes; nothing:
    /// not before a frame or new settings.
    virtual std::optional<Milliseconds> idle() { return std::nullopt; }

    // For the kinds:
    const ActionContext& context() const { return context_; }
    ActionSettings settings() const { return settings_.current(); }
    /// For questions from other threads: with what is not applied yet.
    ActionSettings latestSettings() const { return settings_.latest(); }
    bool isStopRequested() const { return thread_.isStopRequested(); }
    StopToken stopToken() const { return thread_.stopToken(); }
    /// Where the frame's recording belongs in the archive: motion lies under the event's time.
    String archiveFolder(const ActionFrame& frame, ArchiveMedia media) const;
    /// The picture that the archive step wrote for this frame; empty when it wrote none, or a disk
    /// that hangs will take it later.
    const String& lastArchiveResult() const { return lastArchiveResult_; }
    /// How it went to save something of the frame's source. Call it for every attempt.
    void reportSaving(RecordingReport& report, const ActionFrame& frame,
                      const std::optional<SavingFailure>& failure);
    /// Of what goes into the archive.
    RecordingReport& archiveReport() { return *archiveReport_; }
    /// For all that goes there.
    const PatientDisk& disk();

private:
    void run();
    void rest();
    template <class Work>
    void attempt(Work work);
    void processFrame(const ActionFrame& frame);

    const ActionContext context_;
    SettingsPair<ActionSettings> settings_;
    LatestFrameSlot slot_;
    PictureInterval interval_;
    String lastArchiveResult_;
    PatientDisk disk_;
    String diskRoot_;  ///< the archive's folder for which that is
    const std::shared_ptr<RecordingReport> archiveReport_ = std::make_shared<RecordingReport>();
    bool hasFailed_ = false;
    Thread thread_;
};

/// When the last pointer to the action goes, its thread ends before any of its members does.
template <class Kind>
std::shared_ptr<Kind> makeAction(const ActionContext& context) {
    return {new Kind(context), [](Kind* action) {
                action->stopAndWait();
                delete action;
            }};
}

}  // namespace vardex
