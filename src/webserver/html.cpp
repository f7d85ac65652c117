#include "webserver/html.h"

namespace vardex::Html {

namespace {
String withBlank(const String& attributes) {
    return attributes.isEmpty() ? attributes : u' ' + attributes;
}
}  // namespace

String linkAround(const String& content, const String& target, const String& attributes) {
    return u"<a href=\"%1\"%2>%3</a>"_s.arg(target.toHtmlEscaped(), withBlank(attributes), content);
}

String link(const String& caption, const String& target, const String& attributes) {
    return linkAround(caption.toHtmlEscaped(), target, attributes);
}

String picture(const String& address, const String& description, const String& attributes) {
    return u"<img src=\"%1\" alt=\"%2\"%3>"_s.arg(
        address.toHtmlEscaped(), description.toHtmlEscaped(), withBlank(attributes));
}

String option(const String& value, bool selected, const String& caption) {
    return u"<option value=\"%1\"%2>%3</option>"_s.arg(
        value.toHtmlEscaped(), selected ? u" selected"_s : String(),
        (caption.isEmpty() ? value : caption).toHtmlEscaped());
}

String disabledOption(const String& caption) {
    return u"<option disabled>%1</option>"_s.arg(caption.toHtmlEscaped());
}

}  // namespace vardex::Html
