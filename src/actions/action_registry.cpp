#include "actions/action_registry.h"

namespace vardex {

namespace {

struct ActionKind {
    Name typeName;
    std::shared_ptr<Action> (*make)(const ActionContext& context);
};

template <class Kind>
std::shared_ptr<Action> make(const ActionContext& context) {
    return makeAction<Kind>(context);
}

const std::vector<ActionKind>& actionKinds() {
    static const std::vector<ActionKind> kinds = {};
    return kinds;
}

}  // namespace

ActionRegistry::Pointer ActionRegistry::create(const SettingsNode& element) {
    for (const ActionKind& kind : actionKinds()) {
        if (element.typeName() != kind.typeName) continue;
        const Pointer action = kind.make(context_);
        action->setSettings(element, false);
        return action;
    }
    return nullptr;
}

void ActionRegistry::deliver(const VideoFrame& frame) {
    if (!frame.isValid() && frame.control == 0) return;
    for (const std::uint32_t id : frame.targetIds)
        if (const Pointer action = find(id)) action->deliver(frame);
}

}  // namespace vardex
