#include "actions/action_registry.h"

#include "actions/event_stamp_action.h"
#include "actions/mail_action.h"
#include "actions/media_playback_action.h"
#include "actions/record_video_action.h"
#include "actions/run_program_action.h"
#include "actions/save_picture_action.h"
#include "actions/small_actions.h"
#include "actions/upload_action.h"

namespace vardex {

namespace {

struct ActionKind {
    Name kind;
    std::shared_ptr<Action> (*make)(const ActionContext& context);
};

template <class Kind>
std::shared_ptr<Action> make(const ActionContext& context) {
    return makeAction<Kind>(context);
}

constexpr ActionKind kActionKinds[] = {
    {ActionKinds::picture, make<SavePictureAction>},
    {ActionKinds::video, make<RecordVideoAction>},
    {ActionKinds::videoDevice, make<PassiveAction>},
    {ActionKinds::runProgram, make<RunProgramAction>},
    {ActionKinds::pictureWeb, make<WebPictureAction>},
    {ActionKinds::uploadFtp, make<UploadAction>},
    {ActionKinds::uploadHttp, make<UploadAction>},
    {ActionKinds::sendMail, make<MailAction>},
    {ActionKinds::sendSms, make<SmsAction>},
    {ActionKinds::sendNetwork, make<NetMessageAction>},
    {ActionKinds::sendSkype, make<SkypeAction>},
    {ActionKinds::playMedia, make<MediaPlaybackAction>},
    {ActionKinds::showWindow, make<ShowMainWindowAction>},
    {ActionKinds::stamp, make<EventStampAction>},
};

}  // namespace

ActionRegistry::Pointer ActionRegistry::create(const SettingsNode& element) {
    for (const ActionKind& kind : kActionKinds) {
        if (element.kind() != kind.kind) continue;
        const Pointer action = kind.make(context_);
        action->setSettings(element, false);
        return action;
    }
    return nullptr;
}

void ActionRegistry::deliver(const Addressed& destinations, const VideoFrame& frame) {
    for (const auto& [id, motion] : destinations)
        if (const Pointer action = find(id)) action->deliver({frame, motion});
}

void ActionRegistry::stopped(const Ids& destinations) {
    for (const std::uint32_t id : destinations)
        if (const Pointer action = find(id)) action->senderStopped();
}

}  // namespace vardex
