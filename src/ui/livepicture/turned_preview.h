#pragma once

#include "ui/livepicture/live_preview.h"

namespace vardex {

/// The untouched live picture of a source, turned and scaled as its settings may soon say. It is
/// painted that way at once: to build such a picture first would take the GUI thread too long.
class TurnedPreview : public LivePreview {
public:
    explicit TurnedPreview(AppContext& context) : LivePreview(context, Stage::Raw) {}

    void setTurn(int degrees, int percent);

protected:
    QSize shownSize() const override;
    void drawPicture(QPainter& painter, const QRect& place) override;

private:
    int degrees_ = 0, percent_ = 100;
};

}  // namespace vardex
