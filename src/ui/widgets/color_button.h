#pragma once

#include <QPushButton>
#include <functional>

#include "texts/text.h"

namespace vardex {

/// Shows a colour; a click lets the user choose another.
class ColorButton : public QPushButton {
public:
    explicit ColorButton(const Text& name);

    const QColor& color() const { return color_; }
    void setColor(const QColor& color);
    /// The user has chosen another one.
    std::function<void()> onChosen;

protected:
    void paintEvent(QPaintEvent* event) override;

private:
    QColor color_ = Qt::gray;
};

}  // namespace vardex
