#pragma once

#include <QPushButton>
#include <functional>

namespace vardex {

/// Shows a colour; a click lets the user choose another. Its row in a form gives it a name.
class ColorButton : public QPushButton {
public:
    ColorButton();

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
