#include "destinations/sms_operator_table.h"

#include <algorithm>

#include "runtime/files.h"
#include "runtime/paths.h"
#include "runtime/settings.h"
#include "runtime/text_filters.h"

namespace vardex {
namespace {

SmsOperatorRecord read(const SettingsNode& country, const SettingsNode& entry) {
    const SettingsNode service = entry.firstChild(u"Service"_s), line = entry.firstChild(u"Line"_s),
                       form = entry.firstChild(u"Form"_s), mail = entry.firstChild(u"Mail"_s);
    SmsOperatorRecord record;
    record.country = country.name();
    record.countryCode = country.attribute(u"code"_s);
    record.name = entry.name();
    record.prefixes = entry.attribute(u"prefixes"_s).split(u' ', Qt::SkipEmptyParts);
    record.cutLength = std::max(entry.number(u"cut"_s), 0);
    record.service = {service.attribute(u"url"_s), service.attribute(u"login"_s),
                      service.attribute(u"password"_s)};
    record.line = {line.attribute(u"host"_s), line.number(u"port"_s)};
    record.form = {form.attribute(u"url"_s),          form.attribute(u"numberField"_s),
                   form.attribute(u"messageField"_s), form.attribute(u"extra"_s),
                   form.attribute(u"success"_s),      form.attribute(u"errorStart"_s),
                   form.attribute(u"errorEnd"_s)};
    record.mail = {mail.attribute(u"prefix"_s), mail.attribute(u"suffix"_s),
                   mail.attribute(u"server"_s), mail.number(u"port"_s)};
    return record;
}

bool fits(const String& wanted, const String& value) {
    return wanted.isEmpty() || value.isEmpty() || wanted == value;
}

StringList sortedOnce(StringList list) {
    list.removeDuplicates();
    list.sort();
    return list;
}

}  // namespace

SmsOperatorTable::SmsOperatorTable() {
    SettingsNode root = SettingsNode::make(u"Operators"_s);
    root.parseXml(FileTools::readFile(Paths::tables(u"operators.xml"_s)));
    for (const SettingsNode& country : root.childrenNamed(u"Country"_s))
        for (const SettingsNode& entry : country.childrenNamed(u"Operator"_s))
            records_.push_back(read(country, entry));
}

SmsOperatorRecord SmsOperatorTable::find(const String& operatorName, const String& number) const {
    const auto serves = [&](const SmsOperatorRecord& record) {
        return equalNoCase(record.name, operatorName) &&
               (record.prefixes.isEmpty() ||
                std::any_of(
                    record.prefixes.begin(), record.prefixes.end(), [&](const String& prefix) {
                        return number.startsWith(keepAllowedChars(record.countryCode + prefix));
                    }));
    };
    // The last match is used, so that an entry added at the end corrects those above it.
    const auto found = std::find_if(records_.rbegin(), records_.rend(), serves);
    return found == records_.rend() ? SmsOperatorRecord() : *found;
}

StringList SmsOperatorTable::countries() const {
    StringList names;
    for (const SmsOperatorRecord& record : records_) names += record.country;
    names.removeDuplicates();
    return names;
}

StringList SmsOperatorTable::operatorsOf(const String& country) const {
    StringList names;
    for (const SmsOperatorRecord& record : records_)
        if (fits(country, record.country)) names += record.name;
    return sortedOnce(names);
}

StringList SmsOperatorTable::prefixesOf(const String& country, const String& operatorName) const {
    StringList prefixes;
    for (const SmsOperatorRecord& record : records_) {
        if (!fits(country, record.country) || !fits(operatorName, record.name)) continue;
        if (record.prefixes.isEmpty()) prefixes += record.countryCode;
        for (const String& prefix : record.prefixes) prefixes += record.countryCode + prefix;
    }
    return sortedOnce(prefixes);
}

}  // namespace vardex
