#include "destinations/small_destinations.h"

#include "destinations/sms_queue.h"
#include "platform/processes.h"
#include "settings/message_settings.h"
#include "texts/sending_texts.h"

namespace vardex {

bool PassiveDestination::isEquivalent(const SettingsNode& element) const {
    const DestinationSettings now = latestSettings();
    return element.kind() == now.kind() && DestinationSettings(element).path() == now.path();
}

void NetMessageDestination::execute(const AddressedFrame& frame, const PreparedPicture&) {
    if (!context().processes) return;
    const MessageSettings message(settings());
    SendingDestination::send(frame.sourceName, [this, to = message.messageTo(),
                                                text = message.message()](const StopToken& stop) {
        using Outcome = SendResult::Outcome;
        if (send(*context().processes, to, text, stop)) return SendResult{Outcome::Sent};
        if (stop.stop_requested()) return SendResult{Outcome::Stopped, SendingTexts::stopped};
        return SendResult{Outcome::Unreachable, SendingTexts::messageFailed(to)};
    });
}

bool NetMessageDestination::send(Processes& processes, const String& recipient,
                                 const String& message, const StopToken& stop) {
    const String name = recipient.simplified();
    if (name.isEmpty() || name.startsWith(u'-')) return false;  // would be an option
    Command command;
    command.program = u"smbclient"_s;
    command.arguments = {u"-M"_s, name};
    command.input = toByteString(message.simplified());
    return processes.launch(command, Processes::Wait::Yes, stop);
}

void SmsDestination::execute(const AddressedFrame& frame, const PreparedPicture&) {
    if (context().smsQueue)
        context().smsQueue->push(Sms::fromSettings(SmsSettings(settings())), frame.sourceName,
                                 settings().name());
}

void SmsDestination::onSettingsApplied() {
    if (context().smsQueue) context().smsQueue->forgetFailures();
}

}  // namespace vardex
