#pragma once

#include <algorithm>

#include "runtime/text.h"

/// What lists and maps of texts need beyond Qt's own members.
namespace vardex {

inline int indexOf(const StringList& list, const String& text, Qt::CaseSensitivity sensitivity) {
    const auto found = std::find_if(list.begin(), list.end(), [&](const String& each) {
        return each.compare(text, sensitivity) == 0;
    });
    return found == list.end() ? -1 : static_cast<int>(found - list.begin());
}
inline int indexOfNoCase(const StringList& list, const String& text) {
    return indexOf(list, text, Qt::CaseInsensitive);
}
inline bool containsNoCase(const StringList& list, const String& text) {
    return list.contains(text, Qt::CaseInsensitive);
}

/// Inserts at the index, clamped to the list.
inline void insertAt(StringList& list, const String& text, int index) {
    list.insert(std::clamp(index, 0, static_cast<int>(list.size())), text);
}
/// Does nothing when the index is out of range.
inline void removeAt(StringList& list, int index) {
    if (index >= 0 && index < list.size()) list.removeAt(index);
}

inline String joinLines(const StringList& list) { return list.join(u'\n'); }

enum class Order { Ascending, Descending };
/// Sorts by UTF-16 unit, not by the rules of a language.
inline void sortTexts(StringList& list, Order order = Order::Ascending) {
    std::sort(list.begin(), list.end(), [order](const String& a, const String& b) {
        return order == Order::Ascending ? a < b : b < a;
    });
}

/// Keeps the first of equal texts, and the order.
inline void removeDuplicateStrings(StringList& list) { list.removeDuplicates(); }

/// `list` without, for each text of `removed`, its first match.
inline StringList difference(StringList list, const StringList& removed,
                             Qt::CaseSensitivity sensitivity = Qt::CaseSensitive) {
    for (const String& text : removed) removeAt(list, indexOf(list, text, sensitivity));
    return list;
}

/// Keeps the value of a key that is already there.
inline void insertNew(StringMap& map, const String& key, const String& value) {
    if (!map.contains(key)) map.insert(key, value);
}

}  // namespace vardex
