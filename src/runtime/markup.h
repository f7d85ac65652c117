#pragma once

#include "runtime/text.h"

/// Small tools for markup that is not ours: replies of web services, tables. They search text; they
/// are no parser.
namespace vardex {

String escapeMarkup(const String& text);
/// Also turns a "&nbsp;" into a blank.
String unescapeMarkup(const String& text);

/// Takes the contents and attributes of named elements out of a text.
class TagScanner {
public:
    /// Where elements count: only at the top level of the text, or wherever they stand.
    enum class Depth { TopLevel, Any };
    explicit TagScanner(String text, Depth depth = Depth::TopLevel)
        : text_(std::move(text)), depth_(depth) {}

    /// The first element of that name; the next calls of next() go on behind it.
    String scan(const String& tagName);
    void setTag(const String& tagName);
    /// What stands inside the next element; empty when there is none, or nothing in it.
    String next();

    /// An attribute of the first element of that name; empty when there is none.
    String attribute(const String& tagName, const String& attributeName);
    /// An attribute of the element found last.
    String attributeValue(const String& attributeName) const;

private:
    enum class Tag { Opening, Closing };
    int findTag(Tag tag);
    int depthAt(int position) const;

    String text_;
    Depth depth_;
    String tagName_, attributes_;
    int position_ = 0;
    int emptyElementAt_ = 0;
    bool isEmptyElement_ = false;
};

}  // namespace vardex
