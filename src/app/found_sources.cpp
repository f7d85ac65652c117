#include "app/found_sources.h"

#include "runtime/name.h"
#include "runtime/placeholders.h"

namespace vardex {

namespace {

constexpr Name kKeySeparator{u" | "};

}  // namespace

String FoundCamera::url() const { return fillPlaceholders(urlTemplate, {{u"HOST"_s, host}}); }
String FoundCamera::key() const {
    return name + kKeySeparator + host + kKeySeparator + urlTemplate;
}
String FoundCamera::label() const { return withNote(name, host); }

}  // namespace vardex
