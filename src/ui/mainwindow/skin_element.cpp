#include "ui/mainwindow/skin_element.h"

namespace vardex {

void SkinElement::anchorTo(QSize window) {
    if (anchor_.reference.isEmpty() || window.isEmpty()) return;
    const QSize grown = window - anchor_.reference;
    place_ = QRect(anchor_.place.x() + grown.width() * anchor_.x / 100,
                   anchor_.place.y() + grown.height() * anchor_.y / 100,
                   anchor_.place.width() + grown.width() * anchor_.width / 100,
                   anchor_.place.height() + grown.height() * anchor_.height / 100);
}

void SkinElement::setVisible(bool visible) {
    if (visible_ == visible) return;
    visible_ = visible;
    if (!visible) host_.releaseElement(*this);
    onStateChange();
    host_.redrawElement(*this);
}

void SkinElement::setEnabled(bool enabled) {
    if (enabled_ == enabled) return;
    enabled_ = enabled;
    if (!enabled) host_.releaseElement(*this);
    onStateChange();
    host_.redrawElement(*this);
}

void SkinElement::setFocused(bool focused) {
    if (focused_ == focused) return;
    focused_ = focused;
    host_.redrawElement(*this);
}

}  // namespace vardex
