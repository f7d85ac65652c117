#pragma once

#include <mutex>

#include "actions/action.h"
#include "actions/sending_watch.h"

namespace vardex {

/// A destination that hands something to a server. That happens on a second thread, so that no
/// server, however slow, costs the archive a picture.
class SendingAction : public Action {
public:
    explicit SendingAction(const ActionContext& context);

protected:
    /// Hands it over and tells how that ended; nothing when there was nothing to send after all.
    using Sending = std::function<std::optional<SendResult>(const StopToken&)>;
    /// While one is under way, the newest waits for its turn. What a failed one carried is not sent
    /// again. The user hears of a failure by the name of the frame's source, too.
    void send(const ActionFrame& frame, Sending sending);
    /// What the one under way gets to finish when the destination ends.
    virtual Milliseconds farewell() const { return Milliseconds(0); }

    void onSettingsApplied() override;
    void onThreadEnd() override;

private:
    void run(Thread& thread);
    /// Waits for the next one; empty at the end.
    Sending take(Thread& thread);

    std::mutex mutex_;
    Sending next_;
    String sourceName_;
    SendingWatch watch_;
    bool isEnding_ = false;
    Thread sender_;
};

}  // namespace vardex
