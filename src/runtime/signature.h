#pragma once

#include "runtime/text.h"

namespace vardex {

/// Whether the owner of the Ed25519 key has signed exactly this text. `publicKey` are its 32 bytes.
bool isSignedBy(const ByteString& publicKey, const ByteString& signature, const ByteString& text);

}  // namespace vardex
