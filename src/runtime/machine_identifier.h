#pragma once

#include "runtime/text.h"

namespace vardex {

class KeyStore;

/// Identifies this computer: the system's own identifier or, if there is none, a random one from
/// the key store.
ByteString machineIdentifier(KeyStore& keys, const String& systemFile = u"/etc/machine-id"_s);

}  // namespace vardex
