#include "ui/mainwindow/tray.h"

#include <QSystemTrayIcon>

#include "ui/mainwindow/program_icon.h"

namespace vardex {

namespace {

class DesktopTray : public Tray {
public:
    DesktopTray() : icon_(programIcon()) {
        QObject::connect(&icon_, &QSystemTrayIcon::activated, &icon_,
                         [this](QSystemTrayIcon::ActivationReason reason) {
                             if (reason == QSystemTrayIcon::DoubleClick && onDoubleClick)
                                 onDoubleClick();
                             if (reason == QSystemTrayIcon::Context && onRightClick) onRightClick();
                         });
    }
    bool isAvailable() const override { return QSystemTrayIcon::isSystemTrayAvailable(); }
    void show(const String& tip) override {
        icon_.setToolTip(tip);
        icon_.show();
    }
    void hide() override { icon_.hide(); }
    bool isShown() const override { return icon_.isVisible(); }

private:
    QSystemTrayIcon icon_;
};

}  // namespace

std::unique_ptr<Tray> makeTray() { return std::make_unique<DesktopTray>(); }

}  // namespace vardex
