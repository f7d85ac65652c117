#pragma once

#include "runtime/text.h"

namespace vardex {

/// Every address on the internet that is built into the program, and the network in which it looks
/// for cameras.
///
/// The file named in the environment variable VARDEX_SERVICES replaces them, for tests and for
/// whoever runs servers of their own: lines of "name = value" with the names of the fields below.
struct ServiceAddresses {
    /// Tells this computer its public address and gives it a name.
    String dynamicAddress = u"https://dynamic.vardex.invalid/"_s;
    /// A text that names, one a line, the servers where relay accounts are registered and asked
    /// about.
    String relayControlList = u"https://relay.vardex.invalid/control"_s;
    /// The same for the servers where browsers reach this computer.
    String relayPublicList = u"https://relay.vardex.invalid/public"_s;
    String update = u"https://update.vardex.invalid/"_s;
    /// Whose updates are taken: the 32 bytes of each public key in Base64. More than one, so that a
    /// version signed with the old key can bring a new one.
    StringList updateKeys{};
    /// The form through which people write to the makers.
    String makers = u"https://www.vardex.invalid/contact"_s;
    String smsGateway = u"https://sms.vardex.invalid/"_s;
    /// Such as "192.168.1.0/24"; empty: this computer's own one; "none": no search.
    String searchNetwork;

    /// Read once, at the first call.
    static const ServiceAddresses& current();
    /// The built-in values with those of such a file in their place.
    static ServiceAddresses fromText(const String& text);
    /// As fromText. When the file cannot be read, nobody knows what it forbids: no search.
    static ServiceAddresses fromFile(const String& path);
    /// False for the built-in addresses of services that do not exist yet: nobody is to be asked
    /// there, not even for the name.
    static bool exists(const String& url);
};

}  // namespace vardex
