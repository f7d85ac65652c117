#include "runtime/password.h"

#include <openssl/crypto.h>
#include <openssl/evp.h>
#include <QRandomGenerator>

namespace vardex {

namespace {
// "pbkdf2-sha256$<rounds>$<salt>$<hash>", the last two in base 64.
const String kMethod = u"pbkdf2-sha256"_s;
constexpr int kRounds = 300'000;
constexpr int kMostRounds = 10'000'000;
constexpr int kSaltBytes = 16;
constexpr int kHashBytes = 32;

ByteString derive(const String& password, const ByteString& salt, int rounds) {
    const ByteString bytes = toByteString(password);
    ByteString hash(kHashBytes, 0);
    const int done = PKCS5_PBKDF2_HMAC(bytes.constData(), static_cast<int>(bytes.size()),
                                       reinterpret_cast<const unsigned char*>(salt.constData()),
                                       static_cast<int>(salt.size()), rounds, EVP_sha256(),
                                       kHashBytes, reinterpret_cast<unsigned char*>(hash.data()));
    return done == 1 ? hash : ByteString();
}
}  // namespace

String hashPassword(const String& password) {
    if (password.isEmpty()) return {};
    ByteString salt(kSaltBytes, 0);
    for (char& byte : salt) byte = static_cast<char>(QRandomGenerator::system()->generate());
    const ByteString hash = derive(password, salt, kRounds);
    return u"%1$%2$%3$%4"_s.arg(kMethod, String::number(kRounds), toString(salt.toBase64()),
                                toString(hash.toBase64()));
}

bool isHashedPassword(const String& stored) {
    return stored.startsWith(kMethod + u'$') && stored.count(u'$') == 3;
}

bool passwordMatches(const String& password, const String& stored) {
    if (stored.isEmpty()) return password.isEmpty();
    const StringList parts = stored.split(u'$');
    if (parts.size() != 4 || parts[0] != kMethod) return false;
    const int rounds = toInt(parts[1]);
    if (rounds <= 0 || rounds > kMostRounds) return false;
    const ByteString wanted = ByteString::fromBase64(toByteString(parts[3]));
    const ByteString salt = ByteString::fromBase64(toByteString(parts[2]));
    const auto matches = [&](const String& text) {
        const ByteString hash = derive(text, salt, rounds);
        return hash.size() == kHashBytes && wanted.size() == kHashBytes &&
               CRYPTO_memcmp(hash.constData(), wanted.constData(), kHashBytes) == 0;
    };
    // Earlier versions kept the line break at the end of a pasted password.
    return matches(password) || matches(password + u'\n');
}

String randomLetters(int count) {
    String letters;
    for (int i = 0; i < count; ++i)
        letters += QChar(u'a' + QRandomGenerator::system()->bounded(26));
    return letters;
}

}  // namespace vardex
