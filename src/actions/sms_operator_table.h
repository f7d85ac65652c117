#pragma once

#include <vector>

#include "runtime/text.h"

namespace vardex {

/// How one mobile operator takes SMS: up to four ways, and the first that is filled in counts.
struct SmsOperatorRecord {
    String country, countryCode, name;
    StringList prefixes;  ///< without the country's code
    int cutLength = 0;    ///< how many leading characters of a number the operator does not want

    struct Service {
        String url, login, password;
    } service;
    struct Line {
        String host;
        int port = 0;
    } line;
    struct Form {
        String url, numberField, messageField, extra;
        String success, errorStart, errorEnd;  ///< what the answer says
    } form;
    struct Mail {
        String prefix, suffix;  ///< around the number
        String server;
        int port = 0;  ///< 0: the usual one
    } mail;
};

/// The operators of the file tables/operators.xml, as it is now.
class SmsOperatorTable {
public:
    SmsOperatorTable();

    /// Empty when no operator of that name serves the number.
    SmsOperatorRecord find(const String& operatorName, const String& number) const;

    bool isEmpty() const { return records_.empty(); }
    // For choosing one. An empty text stands for any.
    StringList countries() const;
    StringList operatorsOf(const String& country) const;
    /// With the country's code.
    StringList prefixesOf(const String& country, const String& operatorName) const;

private:
    std::vector<SmsOperatorRecord> records_;
};

}  // namespace vardex
