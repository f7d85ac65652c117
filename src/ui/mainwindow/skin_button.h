#pragma once

#include <QColor>
#include <array>

#include "ui/framework/font_spec.h"
#include "ui/mainwindow/skin_element.h"
#include "ui/mainwindow/skin_picture.h"

namespace vardex {

/// A button drawn from four pictures. Clicked with the mouse or the space bar, it gives its
/// command.
class SkinButton : public SkinElement {
public:
    using SkinElement::SkinElement;

    /// Normal, hover, pressed, disabled. When one is missing the button is not drawn, but works.
    void setPictures(const ZipReader& package, const StringList& names);
    struct Caption {
        QColor color = Qt::white;
        int fontSize = 8;  ///< height in pixels
        bool shown = true;
    };
    void setCaption(const Caption& caption);

    void setText(const String& text) override;
    const String& text() const { return text_; }
    void paint(QPainter& painter) override;

    void onLButtonDown(QPoint point) override;
    void onLButtonUp(QPoint point) override;
    void onMouseMove(QPoint point) override;
    void onKeyDown(int key) override;
    void onKeyUp(int key) override;

protected:
    void onStateChange() override;

private:
    enum class State { Normal, Hover, Pressed, Disabled };
    void setState(State state);
    /// As large as the desktop's font, as far as the place allows, but never below the skin's own.
    FontSpec captionFont() const;
    void click() { host().raiseSkinCommand(name()); }

    State state_ = State::Normal;
    std::array<SkinPicture, 4> pictures_;
    Caption caption_;
    FontSpec font_;
    String text_;
};

}  // namespace vardex
