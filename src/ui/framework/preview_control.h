#pragma once

#include "ui/framework/custom_window.h"

namespace vardex {
inline namespace framework {

/// Shows one picture, fitted into a sunken frame.
class PreviewControl : public BufferedWindow {
public:
    using BufferedWindow::BufferedWindow;

    /// An empty image changes nothing.
    void drawImage(const QImage& image);
    /// The empty frame; shown with the next drawImage or blit.
    void clear();
    void redraw() override;

    /// Where a picture of this size goes: in the middle, never enlarged. A control without room, or
    /// a picture without size, keeps the last place.
    QRect fitRect(int width, int height);

private:
    QRect fitted_;
    QImage image_;
};

}  // namespace framework
}  // namespace vardex
