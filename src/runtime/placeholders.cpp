#include "runtime/placeholders.h"

#include <QRegularExpression>

namespace vardex {

String fillPlaceholders(const String& text, const PlaceholderValue& valueOf, Braces braces) {
    static const QRegularExpression single(u"\\{([^{}]+)\\}"_s), doubled(u"\\{\\{([^{}]+)\\}\\}"_s);
    String filled;
    qsizetype done = 0;
    for (const auto& found : (braces == Braces::Single ? single : doubled).globalMatch(text)) {
        const std::optional<String> value = valueOf(found.captured(1));
        if (!value) continue;
        filled += text.mid(done, found.capturedStart() - done) + *value;
        done = found.capturedEnd();
    }
    return filled + text.mid(done);
}

String fillPlaceholders(const String& text, const StringMap& values, Braces braces) {
    const auto valueOf = [&](const String& word) {
        return values.contains(word) ? std::optional(values[word]) : std::nullopt;
    };
    return fillPlaceholders(text, valueOf, braces);
}

}  // namespace vardex
