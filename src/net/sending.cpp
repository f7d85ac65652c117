#include "net/sending.h"

#include "runtime/text_filters.h"

namespace vardex {

String serverWords(const ByteString& answer, const StringList& secrets) {
    constexpr int kMost = 1000;
    String words = sanitizeText(toString(answer));
    for (const String& secret : secrets)
        if (!secret.isEmpty()) words.replace(secret, u"***"_s);
    return words.left(kMost);
}

}  // namespace vardex
