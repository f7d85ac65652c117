#include "destinations/destination_registry.h"

#include "destinations/event_stamp_destination.h"
#include "destinations/mail_destination.h"
#include "destinations/media_destination.h"
#include "destinations/picture_destination.h"
#include "destinations/program_destination.h"
#include "destinations/small_destinations.h"
#include "destinations/upload_destination.h"
#include "destinations/video_destination.h"

namespace vardex {

namespace {

struct DestinationKind {
    Name kind;
    std::shared_ptr<Destination> (*make)(const DestinationContext& context);
};

template <class Kind>
std::shared_ptr<Destination> make(const DestinationContext& context) {
    return makeDestination<Kind>(context);
}

constexpr DestinationKind kDestinationKinds[] = {
    {DestinationKinds::picture, make<PictureDestination>},
    {DestinationKinds::video, make<VideoDestination>},
    {DestinationKinds::videoDevice, make<PassiveDestination>},
    {DestinationKinds::runProgram, make<ProgramDestination>},
    {DestinationKinds::pictureWeb, make<WebPictureDestination>},
    {DestinationKinds::uploadFtp, make<UploadDestination>},
    {DestinationKinds::uploadHttp, make<UploadDestination>},
    {DestinationKinds::sendMail, make<MailDestination>},
    {DestinationKinds::sendSms, make<SmsDestination>},
    {DestinationKinds::sendNetwork, make<NetMessageDestination>},
    {DestinationKinds::sendSkype, make<SkypeDestination>},
    {DestinationKinds::playMedia, make<MediaDestination>},
    {DestinationKinds::showWindow, make<MainWindowDestination>},
    {DestinationKinds::stamp, make<EventStampDestination>},
};

}  // namespace

DestinationRegistry::Pointer DestinationRegistry::create(const SettingsNode& element) {
    for (const DestinationKind& kind : kDestinationKinds) {
        if (element.kind() != kind.kind) continue;
        const Pointer destination = kind.make(context_);
        destination->setSettings(element, false);
        return destination;
    }
    return nullptr;
}

void DestinationRegistry::deliver(const Addressed& destinations, const VideoFrame& frame) {
    for (const auto& [id, motion] : destinations)
        if (const Pointer destination = find(id)) destination->deliver({frame, motion});
}

void DestinationRegistry::stopped(const Ids& destinations) {
    for (const std::uint32_t id : destinations)
        if (const Pointer destination = find(id)) destination->senderStopped();
}

}  // namespace vardex
