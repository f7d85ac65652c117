#pragma once

#include <vector>

#include "runtime/text.h"

namespace vardex {

/// What a web server wants to be told again with the next request: its cookies.
class Cookies {
public:
    /// Takes the "Set-Cookie" lines of an answer's header. A later record replaces an earlier one
    /// of the same name and goes last.
    void parseHeaderLines(const String& header);
    void removeByName(const String& name);
    /// The "Cookie" line; empty when there is nothing to tell.
    String headerLine() const;

private:
    struct Record {
        String name, value;
    };
    std::vector<Record> records_;
};

}  // namespace vardex
