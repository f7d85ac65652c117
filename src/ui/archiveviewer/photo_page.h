#pragma once

#include <QLabel>
#include <QSlider>
#include <QTimer>

#include "ui/archiveviewer/recordings_page.h"

namespace vardex {

/// Shows the archive's pictures, one at a time or as a slide show.
class PhotoPage : public RecordingsPage {
public:
    explicit PhotoPage(AppContext& context);
    void enter() override;
    void leave() override;

protected:
    bool show(const String& path) override;
    void clear() override;
    void stopPlaying() override;
    void updateControls() override;
    void resizeEvent(QResizeEvent* event) override;

private:
    void togglePlaying();
    void playNext();
    void updateSpeed();

    QLabel* time_ = new QLabel;
    QPushButton* play_;
    QSlider* speed_;
    QLabel* speedText_ = new QLabel;
    QTimer timer_;
};

}  // namespace vardex
