#include <gtest/gtest.h>

#include "support/gallery.h"
#include "ui/widgets/folder_browser.h"
#include "ui/widgets/message_dialog.h"
#include "ui/widgets/password_dialog.h"
#include "ui/widgets/progress_dialog.h"

namespace vardex {
namespace {

/// Texts that come from outside are the same in both languages here.
const String kLongText =
    "The server files.example.org says: 552 Requested file action aborted. Exceeded storage "
    "allocation for the current directory or dataset.\nДиск заполнен.";

TEST(DialogGallery, Messages) {
    const std::pair<const char*, Message> messages[] = {
        {"message-short", {.text = "OK"}},
        {"message-warning", {.text = kLongText, .icon = QMessageBox::Warning}},
        {"message-question",
         {.text = "Test 1?",
          .icon = QMessageBox::Question,
          .buttons = QMessageBox::Yes | QMessageBox::No | QMessageBox::Cancel}},
    };
    for (const auto& [name, message] : messages) {
        drawGallery(name, [&] { return std::make_unique<MessageDialog>(nullptr, message); });
    }
}

TEST(DialogGallery, Password) {
    drawGallery("password",
                [] { return std::make_unique<PasswordDialog>(nullptr, "x", Milliseconds(1)); });
}

TEST(DialogGallery, FolderBrowser) {
    drawGallery("folder-browser", [] {
        return std::make_unique<FolderBrowser>(nullptr, "Archive", "/usr/share/fonts");
    });
}

TEST(DialogGallery, Progress) {
    struct : ProgressSource {
        int percent() const override { return 40; }
    } job;
    const ProgressTexts texts{.message = "ftp.example.org…", .title = "Vardex"};
    drawGallery("progress", [&] { return std::make_unique<ProgressDialog>(nullptr, job, texts); });
}

}  // namespace
}  // namespace vardex
