#pragma once

#include "runtime/text.h"

namespace vardex {

/// Bytes as text of 64 symbols. Writes no padding and, reading, skips whatever is no symbol.
class Base64Codec {
public:
    enum class Alphabet { Standard, Url };
    explicit Base64Codec(Alphabet alphabet = Alphabet::Standard) : alphabet_(alphabet) {}

    enum class Lines { One, Broken };
    /// Broken lines hold 60 symbols and end with CR LF, the last one too.
    ByteString encode(const ByteString& bytes, Lines lines = Lines::One) const;
    ByteString decode(const ByteString& text) const;

private:
    Alphabet alphabet_;
};

}  // namespace vardex
