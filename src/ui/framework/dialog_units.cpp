#include "ui/framework/dialog_units.h"

#include <QFontMetricsF>

namespace vardex {
inline namespace framework {

DialogUnits::DialogUnits(const QFont& font) {
    static const QString letters = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz";
    const QFontMetricsF metrics(font);
    width_ = metrics.horizontalAdvance(letters) / letters.size();
    height_ = metrics.height();
}

}  // namespace framework
}  // namespace vardex
