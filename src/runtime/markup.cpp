#include "runtime/markup.h"

#include <utility>

namespace vardex {

namespace {

const String kBlanks = u" \t\r\n"_s;
const String kEmptyEnd = u"/>"_s;

}  // namespace

String escapeMarkup(const String& text) {
    String result = text;
    return result.replace(u'&', u"&amp;"_s)
        .replace(u'<', u"&lt;"_s)
        .replace(u'>', u"&gt;"_s)
        .replace(u'"', u"&quot;"_s)
        .replace(u'\'', u"&#39;"_s);
}

String unescapeMarkup(const String& text) {
    static const std::pair<String, String> entities[] =
        {
            {u"&lt;"_s, u"<"_s},  {u"&gt;"_s, u">"_s},   {u"&quot;"_s, u"\""_s},
            {u"&#39;"_s, u"'"_s}, {u"&apos;"_s, u"'"_s}, {u"&nbsp;"_s, u" "_s},
            {u"&amp;"_s, u"&"_s},  // last, or "&amp;lt;" would become "<"
        };
    String result = text;
    for (const auto& [entity, character] : entities) result.replace(entity, character);
    return result;
}

void TagScanner::setTag(const String& tagName) {
    tagName_ = tagName;
    position_ = 0;
}

String TagScanner::scan(const String& tagName) {
    setTag(tagName);
    return next();
}

int TagScanner::depthAt(int position) const {
    int depth = 0;
    for (int i = 0; i < position; ++i) {
        if (text_[i] == u'<') {
            const QChar following = i + 1 < text_.size() ? text_[i + 1] : QChar();
            if (following == u'/')
                --depth;
            else if (following != u'?' && following != u'!')
                ++depth;
        } else if (text_[i] == u'/' && i + 1 < text_.size() && text_[i + 1] == u'>') {
            --depth;
        }
    }
    return depth;
}

int TagScanner::findTag(Tag tag) {
    if (tag == Tag::Closing && isEmptyElement_) return emptyElementAt_;
    const String start = (tag == Tag::Opening ? u"<"_s : u"</"_s) + tagName_;
    const int wantedDepth = tag == Tag::Opening ? 0 : 1;
    for (int at = indexOf(text_, start, position_); at >= 0; at = indexOf(text_, start, at + 1)) {
        const auto behind = at + start.size();
        const bool wholeName = behind < text_.size() && (kBlanks + u"/>"_s).contains(text_[behind]);
        if (!wholeName || (depth_ == Depth::TopLevel && depthAt(at) != wantedDepth)) continue;
        if (tag == Tag::Opening) {
            const auto end = text_.indexOf(u'>', behind);
            isEmptyElement_ = end > 0 && text_[end - 1] == u'/';
            emptyElementAt_ = static_cast<int>(end) - 1;
        }
        return at;
    }
    return -1;
}

String TagScanner::next() {
    attributes_.clear();
    isEmptyElement_ = false;
    if (tagName_.isEmpty()) return {};
    const int opening = findTag(Tag::Opening);
    if (opening < 0) return {};
    const int closing = findTag(Tag::Closing);
    if (closing <= opening) return {};
    const int nameEnd = opening + 1 + static_cast<int>(tagName_.size());
    if (isEmptyElement_) {
        attributes_ = text_.mid(nameEnd, closing - nameEnd);
        position_ = closing + static_cast<int>(kEmptyEnd.size());
        return {};
    }
    const int end = indexOf(text_, u">"_s, opening);
    attributes_ = text_.mid(nameEnd, end - nameEnd);
    position_ = closing + static_cast<int>(tagName_.size()) + 3;
    return text_.mid(end + 1, closing - end - 1);
}

String TagScanner::attribute(const String& tagName, const String& attributeName) {
    scan(tagName);
    return attributeValue(attributeName);
}

String TagScanner::attributeValue(const String& attributeName) const {
    const String start = attributeName + u'=';
    for (int at = indexOf(attributes_, start); at >= 0; at = indexOf(attributes_, start, at + 1)) {
        if (attributeName.isEmpty() || (at > 0 && !kBlanks.contains(attributes_[at - 1]))) continue;
        const int begin = at + static_cast<int>(start.size());
        if (begin < attributes_.size() && attributes_[begin] == u'"') {
            const auto end = attributes_.indexOf(u'"', begin + 1);
            return end < 0 ? String() : attributes_.mid(begin + 1, end - begin - 1);
        }
        const int end = findFirstOf(attributes_, kBlanks, begin);
        return attributes_.mid(begin, end < 0 ? -1 : end - begin);
    }
    return {};
}

}  // namespace vardex
