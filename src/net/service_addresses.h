#pragma once

#include "runtime/text.h"

namespace vardex {

/// Every address on the internet that is built into the program, and whether it may look for
/// cameras in the local network by itself.
///
/// The file named in the environment variable VARDEX_SERVICES replaces them, for tests and for
/// whoever runs servers of their own: lines of "name = value" with the names of the fields below,
/// several values separated by blanks.
struct ServiceAddresses {
    /// Tells this computer its public address and gives it a name.
    String dynamicAddress = u"https://dynamic.vardex.invalid/"_s;
    /// Where relay accounts are registered and asked about.
    StringList relayControl{u"https://control.vardex.invalid/"_s};
    /// Where browsers reach this computer through the relay.
    StringList relayPublic{u"https://relay.vardex.invalid/"_s};
    String update = u"https://update.vardex.invalid/"_s;
    /// The form through which people write to the makers.
    String makers = u"https://www.vardex.invalid/contact"_s;
    String smsGateway = u"https://sms.vardex.invalid/"_s;
    bool scanLocalNetwork = true;

    /// Read once, at the first call.
    static const ServiceAddresses& current();
    /// The built-in values with those of such a file in their place.
    static ServiceAddresses fromText(const String& text);
};

}  // namespace vardex
