#pragma once

#include "actions/alarm_action.h"
#include "platform/media_player.h"

namespace vardex {

/// Plays a sound. Frames that come while it is playing change nothing. Between the alarms, the
/// sound card is free for others, and may be away.
class MediaPlaybackAction : public AlarmAction {
public:
    using AlarmAction::AlarmAction;

protected:
    void execute(const ActionFrame& frame, const PreparedPicture& picture) override;
    std::optional<Milliseconds> idle() override;
    void deactivate() override;
    void onThreadEnd() override { player_.reset(); }

private:
    std::unique_ptr<MediaPlayer> player_;
    String source_, path_;  ///< of the last alarm
};

}  // namespace vardex
