#pragma once

#include "app/updates/offer.h"
#include "app/updates/update_result.h"
#include "net/service_addresses.h"
#include "runtime/thread.h"

namespace vardex {

/// Where new versions come from, and the file that keeps the last offer as it came.
struct UpdateServer {
    String offerUrl;               ///< the offer for computers like this one
    std::vector<ByteString> keys;  ///< the makers' public ones
    String offerFile;

    static UpdateServer of(const ServiceAddresses& addresses);

    /// False: nobody has published anything, and nothing is ever sent.
    bool isSetUp() const { return !offerUrl.isEmpty(); }
    /// The last offer; an empty one without a sound file.
    Offer lastOffer() const;
    /// When the server answered last; no time without an offer.
    DateTime lastAnswer() const;
    /// Asks for a new one and keeps it.
    UpdateFault ask(Offer& offer, const StopToken& stop) const;
};

}  // namespace vardex
