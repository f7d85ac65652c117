#include <gtest/gtest.h>

#include "destination_world.h"
#include "settings/image_settings.h"
#include "settings/interface_settings.h"
#include "support/gallery.h"
#include "ui/destinationdialogs/destination_editor.h"
#include "ui/destinationdialogs/destination_form.h"
#include "ui/destinationdialogs/destination_windows.h"
#include "ui/destinationdialogs/image_options_dialog.h"

namespace vardex {
namespace {

class DestinationGallery : public DestinationWorld {};

TEST_F(DestinationGallery, TheEditorInEachOfItsForms) {
    for (const auto& [label, kind] : DestinationKindTexts::labels.labelsAndKeys()) {
        drawGallery(u"destination-"_s + kind, [&, kind = kind] {
            return std::make_unique<DestinationEditor>(context, completeDestinationOf(kind),
                                                       detector, source, nullptr);
        });
    }
}

TEST_F(DestinationGallery, TheListAndItsCompanions) {
    for (const auto& [label, kind] : DestinationKindTexts::labels.labelsAndKeys())
        detector.appendChild(completeDestinationOf(kind));
    drawOpened(u"destinations"_s, [this] { editDestinations(context, detector, source, nullptr); });
    drawOpened(u"sms-now"_s, [this] { sendSms(context, nullptr); });
    drawGallery(u"image-options"_s,
                [] { return std::make_unique<ImageOptionsDialog>(ImageSettings(), nullptr); });
    for (const DestinationForm& form : DestinationForm::all()) {
        if (!form.window.edit) continue;
        drawOpened(u"settings-"_s + form.kind,
                   [&] { form.window.edit(context, completeDestinationOf(form.kind), nullptr); });
    }
}

}  // namespace
}  // namespace vardex
