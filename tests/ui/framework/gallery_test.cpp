#include "support/gallery.h"

#include <gtest/gtest.h>

#include <QPushButton>

#include "texts/amounts.h"
#include "texts/dialog_texts.h"
#include "texts/update_progress.h"
#include "ui/framework/folder_browser.h"
#include "ui/framework/look.h"
#include "ui/framework/message_dialog.h"
#include "ui/framework/password_dialog.h"
#include "ui/framework/progress_window.h"
#include "ui/framework/update_progress_dialog.h"

namespace vardex {
namespace {

class Gallery : public testing::Test {
protected:
    static void SetUpTestSuite() { applyLook(); }
};

TEST_F(Gallery, Password) {
    PasswordDialog dialog("x", Milliseconds(1));
    drawGallery("password", dialog);
}

TEST_F(Gallery, Messages) {
    std::unique_ptr<MessageDialog> dialog;
    const auto draw = [&](const char* name, const std::function<MessageBox()>& box) {
        drawGallery(
            name,
            [&] {
                dialog = std::make_unique<MessageDialog>(box());
                dialog->createModeless();
                return dialog->widget();
            },
            [&] { dialog.reset(); });
    };
    draw("message-short", [] { return MessageBox{.text = "OK?"}; });
    draw("message-warning", [] {
        return MessageBox{.text = DialogTexts::pictureNotSaved, .icon = MessageBox::Icon::Warning};
    });
    draw("message-question", [] {
        return MessageBox{.text = DialogTexts::askIntervalMode,
                          .buttons = MessageBox::Buttons::YesNoCancel,
                          .icon = MessageBox::Icon::Question};
    });
}

TEST_F(Gallery, FolderBrowser) {
    FolderBrowser dialog("Archive folder", "/usr/share/fonts");
    drawGallery("folder-browser", dialog);
}

struct HalfDone : TransferSource {
    mutable int asked = 0;
    int percent() const override { return 20 + asked++; }
    std::uint64_t totalBytes() const override { return 123'456'789; }
};

TEST_F(Gallery, Progress) {
    const HalfDone job;
    ProgressWindow window(job,
                          {"Sending the test picture to ftp.example.org…", "Vardex", "Cancel"});
    drawGallery("progress", window);

    UpdateProgressDialog update(job, "Downloading the update…", "Vardex");
    const auto show = [&] {
        update.createModeless();
        // The longest lines that it can have to show.
        Control(update, UpdateProgressDialog::ProgressLabel)
            .setText(UpdateProgressTexts::progressLine(
                UpdateProgressTexts::remaining(
                    durationText(86'400 * 11 + 11 * 3600 + 59 * 60 + 59)),
                sizeText(1'023'456'789), sizeText(1'123'456'789)));
        Control(update, UpdateProgressDialog::SpeedLabel)
            .setText(UpdateProgressTexts::speedLine(sizeText(123'456) + "/s"));
        return update.widget();
    };
    drawGallery("update-progress", show, [&] { update.end(2); });
}

TEST_F(Gallery, FaultsAreFound) {
    QWidget window;
    window.resize(200, 100);
    for (const int x : {0, 30}) {
        auto* button = new QPushButton("A caption that is far too long", &window);
        button->setObjectName(QString::number(x));
        button->setGeometry(x, 10, 60, 24);
    }
    window.show();
    const QString faults = faultsOf(window);
    EXPECT_TRUE(faults.contains("does not fit")) << faults.toStdString();
    EXPECT_TRUE(faults.contains("covers")) << faults.toStdString();
}

}  // namespace
}  // namespace vardex
