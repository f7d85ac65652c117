#pragma once

#include <vector>

#include "frame/video_frame.h"
#include "ui/mainwindow/grid_cell.h"

namespace vardex {

/// The live picture of one source, with its name, time and state.
class SourceCell : public GridCell {
public:
    /// The source's name, with its state behind it when it is off.
    String caption;
    bool on = true;
    bool recording = false;
    /// Runs as its schedule says.
    bool scheduled = false;

    // What is wrong, in words, shown over the picture; empty: nothing is.
    String statusText;
    /// No picture comes. Goes before the other one.
    String failure;
    /// Shown in the same place for a few seconds, before either of them.
    void setNote(const String& note);

    /// A new picture, as the image shows it, and where in it the motion zones fired.
    void setFrame(const VideoFrame& frame, const QImage& image, std::vector<RectText> firedZones);
    QSize pictureRoom() const { return contentRect().size().expandedTo({1, 1}); }
    /// The pixels that there were for it when the picture was made.
    QSize filledRoom;
    bool hasPicture() const { return !image_.isNull(); }
    /// When the picture was taken; no time without one.
    DateTime time() const { return time_; }

    void draw(QPainter& painter, const CellLook& look) override;
    String spokenText() const override;

private:
    QRect contentRect() const;
    bool isLive() const { return on && failure.isEmpty(); }
    bool isRecording() const { return recording && isLive(); }
    bool isMoving() const;
    void drawTitle(QPainter& painter, const CellLook& look) const;
    void drawPicture(QPainter& painter);
    void drawStatus(QPainter& painter) const;
    /// The most important of what is to be said of it.
    String message() const;

    QImage image_;
    QSize size_;  ///< of the picture, of which the image may be a half, a quarter or an eighth
    DateTime time_;
    String note_;
    std::int64_t noteTick_ = 0;
    std::vector<RectText> firedZones_;
    std::int64_t motionTick_ = 0;

    /// The picture at the size in which it is shown, so that a redraw scales nothing.
    QImage scaled_;
};

}  // namespace vardex
