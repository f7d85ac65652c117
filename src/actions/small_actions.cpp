#include "actions/small_actions.h"

#include "actions/sms_queue.h"
#include "platform/processes.h"
#include "texts/sending_texts.h"

namespace vardex {

bool PassiveAction::isEquivalent(const SettingsNode& element) const {
    const ActionSettings now = latestSettings();
    return element.kind() == now.kind() && ActionSettings(element).path() == now.path();
}

void NetMessageAction::execute(const ActionFrame& frame, const PreparedPicture&) {
    if (!context().processes) return;
    SendingAction::send(frame.sourceName, [this, to = settings().messageTo(),
                                           text = settings().message()](const StopToken& stop) {
        using Outcome = SendResult::Outcome;
        if (send(*context().processes, to, text, stop)) return SendResult{Outcome::Sent};
        if (stop.stop_requested()) return SendResult{Outcome::Stopped, SendingTexts::stopped};
        return SendResult{Outcome::Unreachable, SendingTexts::messageFailed(to)};
    });
}

bool NetMessageAction::send(Processes& processes, const String& recipient, const String& message,
                            const StopToken& stop) {
    const String name = recipient.simplified();
    if (name.isEmpty() || name.startsWith(u'-')) return false;  // would be an option
    Command command;
    command.program = u"smbclient"_s;
    command.arguments = {u"-M"_s, name};
    command.input = toByteString(message.simplified());
    return processes.launch(command, Processes::Wait::Yes, stop);
}

void SmsAction::execute(const ActionFrame&, const PreparedPicture&) {
    if (context().smsQueue)
        context().smsQueue->push(Sms::fromSettings(SmsSettings(settings())), settings().name());
}

void SmsAction::onSettingsApplied() {
    if (context().smsQueue) context().smsQueue->forgetFailures();
}

}  // namespace vardex
