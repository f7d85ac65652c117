#include "settings/action_settings.h"
#include "support/gallery.h"
#include "texts/device_settings.h"
#include "ui/sourcedialogs/device_panel_dialog.h"
#include "ui/sourcedialogs/device_settings_dialog.h"
#include "ui/sourcedialogs/dialog_world.h"
#include "ui/sourcedialogs/source_selection_dialog.h"
#include "ui/sourcedialogs/sources_page.h"
#include "ui/widgets/look.h"

namespace vardex {
namespace {

class SourceDialogsGallery : public DialogWorld {
protected:
    SourceDialogsGallery() { applyLook(); }
};

TEST_F(SourceDialogsGallery, DeviceSettings) {
    run();
    // What the device answers stays as it was said.
    const auto open = [this] {
        DeviceSettingsDialog window(*context, source, nullptr);
        auto& brightness = fieldOf<QSlider>(window, DeviceSettingsTexts::brightness);
        EXPECT_TRUE(waitUntil([&] { return brightness.isEnabled(); }));
        window.exec();
    };
    drawOpened(u"device-settings"_s, open, Words::Stay);
    drawGallery(u"device-panel"_s, [this] {
        auto window = std::make_unique<DevicePanelDialog>(
            context->liveModel().sources().device(source.id()), DevicePanel::Picture, nullptr);
        EXPECT_TRUE(waitUntil([&] { return !window->findChildren<QSlider*>().isEmpty(); }));
        return window;
    });
}

TEST_F(SourceDialogsGallery, SourceSelection) {
    SourceSettings other(source.clone());
    other.setName(u"The other one"_s);
    other.setAddress(u"http://user:secret@127.0.0.1:9/video"_s);
    drawGallery(u"source-selection"_s, [&] {
        return std::make_unique<SourceSelectionDialog>(*context, std::vector{source, other},
                                                       nullptr);
    });
}

TEST_F(SourceDialogsGallery, SourcesPage) {
    run();
    SourceSettings other = context->settings().makeSource(SourceKinds::network);
    other.setAddress(u"http://user:secret@127.0.0.1:9/video"_s);
    other.setRate(1);
    other.setOn(false);
    context->settings().addSource(other);
    drawGallery(u"sources-page"_s,
                [&] { return std::make_unique<SourcesPage>(*context, NeighbourWindows()); });
    context->applySettings(AppContext::Save::No);
}

}  // namespace
}  // namespace vardex
