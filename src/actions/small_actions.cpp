#include "actions/small_actions.h"

#include "platform/processes.h"

namespace vardex {

bool PassiveAction::isEquivalent(const SettingsNode& element) const {
    const ActionSettings now = latestSettings();
    return element.kind() == now.kind() && ActionSettings(element).path() == now.path();
}

void NetMessageAction::execute(const VideoFrame&, const PreparedPicture&) {
    if (context().processes)
        send(*context().processes, settings().messageTo(), settings().message(), stopToken());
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

}  // namespace vardex
