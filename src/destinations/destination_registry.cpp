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

struct Maker {
    Name kind;
    std::shared_ptr<Destination> (*make)(const DestinationContext& context);
};

template <class Kind>
std::shared_ptr<Destination> make(const DestinationContext& context) {
    return makeDestination<Kind>(context);
}

constexpr Maker kMakers[] = {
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
static_assert(hasAllLines(kMakers, &Maker::kind, DestinationKinds::all),
              "a kind of destination lacks its line in destinations/destination_registry.cpp");

}  // namespace

DestinationRegistry::Pointer DestinationRegistry::create(const SettingsNode& element) {
    for (const Maker& maker : kMakers) {
        if (element.kind() != maker.kind) continue;
        const Pointer destination = maker.make(context_);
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
