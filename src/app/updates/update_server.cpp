#include "app/updates/update_server.h"

#include "net/http_client.h"
#include "runtime/files.h"
#include "runtime/paths.h"

namespace vardex {

UpdateServer UpdateServer::of(const ServiceAddresses& addresses) {
    UpdateServer server;
    server.offerFile = Paths::inData(u"offer.vxp"_s);
    for (const String& key : addresses.updateKeys)
        server.keys.push_back(ByteString::fromBase64(toByteString(key)));
    if (!server.keys.empty() && ServiceAddresses::exists(addresses.update))
        server.offerUrl = addresses.update + u"offer-"_s + ownProcessor();
    return server;
}

Offer UpdateServer::lastOffer() const {
    Offer offer;
    readOffer(FileTools::read(offerFile, Offer::kMostBytes).value_or(ByteString()), keys, offer);
    return offer;
}

DateTime UpdateServer::lastAnswer() const { return FileTools::lastWriteTimeLocal(offerFile); }

UpdateFault UpdateServer::ask(Offer& offer, const StopToken& stop) const {
    HttpOptions options;
    options.stop = stop;
    options.limit = Offer::kMostBytes + 1;
    const ByteString answer = HttpClient().get(offerUrl, options);
    if (answer.isEmpty()) return UpdateFault::NoAnswer;
    Offer offered;
    const UpdateFault fault = readOffer(answer, keys, offered);
    if (fault != UpdateFault::None) return fault;
    if (offered.serial < lastOffer().serial) return UpdateFault::OldOffer;
    if (!FileTools::writeFile(offerFile, answer, FileTools::Access::OwnerOnly))
        return UpdateFault::Disk;
    offer = offered;
    return UpdateFault::None;
}

}  // namespace vardex
