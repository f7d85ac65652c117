#include "texts/plural_text.h"

namespace vardex {

String PluralText::form(std::uint32_t count) const {
    if (forms_.size() != 4) return {};
    const std::uint32_t last = count % 10, lastTwo = count % 100;
    if (lastTwo >= 11 && lastTwo <= 19) return forms_[3];
    if (last == 1) return forms_[count == 1 || UiText::language() != Language::English ? 0 : 2];
    return forms_[last >= 2 && last <= 4 ? 1 : 2];
}

String PluralText::format(std::uint32_t count, const String& separator) const {
    return forms_.size() == 4 ? String::number(count) + separator + form(count) : String();
}

}  // namespace vardex
