#include "ui/mainwindow/skin_button.h"

#include <QFontMetrics>
#include <QGuiApplication>
#include <QPainter>
#include <algorithm>

#include "runtime/names.h"

namespace vardex {

void SkinButton::setPictures(const ZipReader& package, const StringList& names) {
    for (std::size_t i = 0; i < pictures_.size(); ++i)
        pictures_[i] = SkinPicture::load(package, names.value(int(i)));
    if (std::any_of(pictures_.begin(), pictures_.end(),
                    [](const SkinPicture& each) { return each.isNull(); }))
        pictures_ = {};
}

void SkinButton::setCaption(const Caption& caption) {
    caption_ = caption;
    font_ = {
        .face = Marks::standardFont, .size = caption.fontSize, .unit = FontSpec::Unit::CellPixels};
}

void SkinButton::setText(const String& text) {
    if (text_ == text) return;
    text_ = text;
    host().redrawElement(*this);
}

void SkinButton::setState(State state) {
    if (state_ == state) return;
    state_ = state;
    host().redrawElement(*this);
}

void SkinButton::onStateChange() { state_ = isEnabled() ? State::Normal : State::Disabled; }

FontSpec SkinButton::captionFont() const {
    FontSpec font = font_;
    font.size = std::max(font.size, QFontMetrics(QGuiApplication::font()).height());
    while (font.size > font_.size && font.measureText(text_).width() > place().width() - 6)
        --font.size;
    return font;
}

void SkinButton::paint(QPainter& painter) {
    const SkinPicture& picture = pictures_[std::size_t(state_)];
    if (picture.isNull()) return;
    picture.draw(painter, place());
    if (caption_.shown && !text_.isEmpty()) {
        const int pushed = state_ == State::Pressed ? 1 : 0;
        QColor color = caption_.color;
        if (!isEnabled()) color.setAlphaF(0.35F);
        painter.setPen(color);
        captionFont().drawText(painter, place().adjusted(3, 3, -3, -3).translated(pushed, pushed),
                               FontSpec::centred, text_);
    }
    if (isFocused() && isEnabled() && isTabStop()) {
        painter.setPen(QPen(caption_.color, 1, Qt::DotLine));
        painter.setBrush(Qt::NoBrush);
        painter.drawRect(place().adjusted(2, 2, -3, -3));
    }
}

void SkinButton::onLButtonDown(QPoint) {
    if (!isEnabled()) return;
    host().pressElement(*this);
    setState(State::Pressed);
}

void SkinButton::onMouseMove(QPoint point) {
    if (!isEnabled()) return;
    if (hitTest(point)) {
        host().pressElement(*this);  // keeps the mouse, to learn when it leaves
        if (state_ == State::Normal) setState(State::Hover);
    } else {
        host().releaseElement(*this);
        setState(State::Normal);
    }
}

void SkinButton::onLButtonUp(QPoint point) {
    if (!isEnabled()) return;
    const bool inside = hitTest(point), pressed = state_ == State::Pressed;
    if (!inside) host().releaseElement(*this);
    if (inside && !pressed) return;  // came back after leaving: no click
    setState(State::Normal);
    if (inside) click();
}

void SkinButton::onKeyDown(int key) {
    if (isEnabled() && isPressingKey(key) && state_ != State::Pressed) setState(State::Pressed);
}

void SkinButton::onKeyUp(int key) {
    if (!isEnabled() || !isPressingKey(key) || state_ != State::Pressed) return;
    setState(State::Normal);
    click();
}

}  // namespace vardex
