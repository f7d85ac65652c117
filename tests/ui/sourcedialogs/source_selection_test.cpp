#include "texts/source_selection.h"
#include "net/url.h"
#include "support/gallery.h"
#include "texts/common_texts.h"
#include "ui/livepicture/dialog_world.h"
#include "ui/sourcedialogs/source_selection_dialog.h"
#include "ui/sourcedialogs/source_windows.h"
#include "ui/widgets/look.h"

namespace vardex {
namespace {

namespace T = SourceSelectionTexts;
using Answer = ChosenSource::Answer;

class SourceSelectionTest : public DialogWorld {
protected:
    SourceSelectionTest() {
        other.setId(source.id() + 100);
        other.setName(u"A name that comes first"_s);
        other.setAddress(
            u"http://user:secret@127.0.0.1:9/cgi-bin/mjpg/video.cgi?channel=1&subtype=0&resolution=1920x1080&compression=25"_s);
    }
    SourceSettings other{source.clone()};
};

TEST_F(SourceSelectionTest, AsksOnlyWhenThereIsAChoice) {
    EXPECT_EQ(chooseSource(*context, {}, nullptr).answer, Answer::None);
    const ChosenSource only = chooseSource(*context, {other}, nullptr);
    EXPECT_EQ(only.answer, Answer::Chosen);
    EXPECT_EQ(only.source.id(), other.id());

    whenModal(T::title, [](QWidget& window) { click(window, CommonTexts::cancel); });
    EXPECT_EQ(chooseSource(*context, {source, other}, nullptr).answer, Answer::Cancelled);
    whenModal(T::title, [this](QWidget& window) {
        choose(window, T::instruction, other.name());
        EXPECT_TRUE(textsIn(window).contains(UrlTools::withoutPassword(other.address())));
        click(window, CommonTexts::ok);
    });
    EXPECT_EQ(chooseSource(*context, {source, other}, nullptr).source.id(), other.id());
}

TEST_F(SourceSelectionTest, Gallery) {
    applyLook();
    drawGallery(u"source-selection"_s, [&] {
        auto dialog =
            std::make_unique<SourceSelectionDialog>(*context, std::vector{source, other}, nullptr);
        dialog->show();  // with a short address
        choose(*dialog, T::instruction, other.name());
        return dialog;
    });
}

}  // namespace
}  // namespace vardex
