// gtest includes this file wherever it is included itself, so that a failed test shows our values
// in the same way everywhere: as texts instead of bytes.
#pragma once

#include <QDebug>
#include <algorithm>
#include <ostream>
#include <type_traits>

#include "runtime/datetime.h"
#include "runtime/name.h"
#include "runtime/text.h"

/// Texts, lists of texts, sizes, dates, colours: everything that Qt can describe.
template <typename T>
    requires std::is_class_v<T> && requires(QDebug debug, const T& value) { debug << value; }
void PrintTo(const T& value, std::ostream* out) {
    *out << QDebug::toString(value).toStdString();
}

/// A text if it is one, else the first bytes.
inline void PrintTo(const QByteArray& bytes, std::ostream* out) {
    constexpr qsizetype kMostBytes = 100;
    if (const QString text = QString::fromUtf8(bytes); text.toUtf8() == bytes) {
        PrintTo(text, out);
    } else {
        *out << bytes.size() << " bytes: "
             << QDebug::toString(bytes.first(std::min(bytes.size(), kMostBytes))).toStdString();
    }
}

namespace vardex {

inline void PrintTo(const Name& name, std::ostream* out) { ::PrintTo(String(name), out); }
inline void PrintTo(const DateTime& time, std::ostream* out) {
    *out << time.format().toStdString();
}
inline void PrintTo(const RectText& rect, std::ostream* out) {
    *out << formatRectText(rect).toStdString();
}

/// The number of the value.
template <typename T>
    requires std::is_enum_v<T>
void PrintTo(const T& value, std::ostream* out) {
    *out << +static_cast<std::underlying_type_t<T>>(value);
}

}  // namespace vardex
