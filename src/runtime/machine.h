#pragma once

#include "runtime/text.h"

namespace vardex {

class KeyStore;

/// What tells this computer from all others: the system's own identifier or, where there is none, a
/// random one that the key store keeps.
ByteString machineIdentifier(KeyStore& keys, const String& systemFile = u"/etc/machine-id"_s);

}  // namespace vardex
