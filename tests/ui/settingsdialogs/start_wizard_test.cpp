#include "ui/settingsdialogs/start_wizard.h"

#include "capture/source_registry.h"
#include "settings_test.h"
#include "support/fake_capture.h"
#include "support/gallery.h"
#include "support/person.h"
#include "support/wait_until.h"
#include "texts/start_wizard.h"
#include "ui/destinationdialogs/destination_windows.h"

namespace vardex {
namespace {

namespace T = StartWizardTexts;

AppPlatform platformWith(const std::shared_ptr<CaptureBackend>& devices) {
    AppPlatform platform;
    platform.devices = devices;
    return platform;
}

/// A running program in front of which somebody opens the start wizard.
class StartWizardTest : public SettingsTest {
protected:
    explicit StartWizardTest(std::shared_ptr<FakeCapture> devices = std::make_shared<FakeCapture>())
        : SettingsTest(platformWith(devices)), capture(std::move(devices)) {
        auto window = std::make_unique<Window>();
        window_ = window.get();
        context.setUserInterface(std::move(window));
        context.startServices();
    }
    ~StartWizardTest() override { context.stopServices(); }

    bool open() {
        NeighbourWindows neighbours;
        neighbours.completeDestination = completeDestination;
        return openStartWizard(
            context, neighbours, [this](bool on) { window_->isEditing = on; }, nullptr);
    }

    struct Window : UserInterface {
        bool isEditing = false;
        bool hasWindow() const override { return true; }
        bool isEditingSettings() const override { return isEditing; }
    };
    const std::shared_ptr<FakeCapture> capture;
    Window* window_;
};

TEST_F(StartWizardTest, LooksWellWithACameraAndWithoutOne) {
    drawOpened(u"start-wizard-no-camera"_s, [this] { open(); });
    capture->plugIn("a", u"Camera"_s);
    ASSERT_TRUE(waitUntil([this] { return capture->callCount(u"open Camera"_s) > 0; }));
    drawOpened(u"start-wizard"_s, [this] { open(); });
}

}  // namespace
}  // namespace vardex
