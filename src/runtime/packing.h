#pragma once

#include <array>
#include <memory>
#include <optional>

#include "runtime/text.h"

using EVP_PKEY = struct evp_pkey_st;

/// The program's own documents on disk: packed, signed piece by piece, and enciphered.
namespace vardex {

/// What opens such a file. Only the process's user can read the local keys.
struct PackKeys {
    std::array<std::uint8_t, 32> cipher{};
    std::shared_ptr<EVP_PKEY> signing;

    /// The keys of this data folder, made at the first call; nothing when they cannot be read or
    /// made.
    static std::optional<PackKeys> local();
    /// The documents would be lost with their keys, so these lie in a second file, too. A file that
    /// holds no keys is set aside and made again from the other one.
    static std::optional<PackKeys> loadOrCreate(const String& path);

    /// What the second file of this data folder holds, when that is something else. Whoever can
    /// open a document only with these knows which file is damaged, and says so.
    static std::optional<PackKeys> second();
    static void takeSecond();
    /// The second file becomes what the first one is.
    static void takeFirst();
};

/// Turns bytes into the enciphered form and back.
///
/// "VXP1", a random start vector of 32 bytes, then enciphered: the length of the data (8 bytes),
/// and for every 131,072 bytes of it a signature over {number of the piece, length, piece} and the
/// piece itself. So nobody can change, swap or drop a piece.
class DataCipher {
public:
    explicit DataCipher(PackKeys keys) : keys_(std::move(keys)) {}
    /// Empty on failure.
    ByteString encrypt(const ByteString& data) const;
    std::optional<ByteString> decrypt(const ByteString& bytes) const;
    /// False when another key has made the bytes, as far as their beginning tells.
    bool fits(const ByteString& bytes) const;

private:
    ByteString decipher(const ByteString& bytes) const;

    PackKeys keys_;
};

namespace PackedFile {

enum class Result { Ok, Missing, Damaged, OtherKey };
Result read(const String& path, const PackKeys& keys, ByteString& text);
/// In one step, readable by the owner only.
bool write(const String& path, const PackKeys& keys, const ByteString& text);

}  // namespace PackedFile

}  // namespace vardex
