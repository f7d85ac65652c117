#pragma once

#include "actions/action.h"
#include "actions/sending_watch.h"

namespace vardex {

/// A destination that alarms somebody at this computer. When it cannot, the user hears of it as of
/// a mail that cannot be sent.
class AlarmAction : public Action {
public:
    explicit AlarmAction(const ActionContext& context)
        : Action(context), watch_(context.sendTimes) {}

protected:
    /// For every attempt; an empty text means success.
    void report(const ActionFrame& frame, const String& failure);
    void onSettingsApplied() override { watch_.forget(); }

private:
    SendingWatch watch_;
};

}  // namespace vardex
