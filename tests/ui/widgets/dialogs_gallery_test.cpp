#include <gtest/gtest.h>

#include "support/gallery.h"
#include "ui/widgets/folder_browser.h"
#include "ui/widgets/message_dialog.h"
#include "ui/widgets/progress_dialog.h"

namespace vardex {
namespace {

/// Texts that come from outside are the same in both languages here.
const String kLongText =
    u"The server files.example.org says: 552 Requested file action aborted. Exceeded storage "
    u"allocation for the current directory or dataset.\nДиск заполнен."_s;

TEST(DialogGallery, Messages) {
    const std::pair<String, Message> messages[] = {
        {u"message-short"_s, {.text = u"OK"_s}},
        {u"message-warning"_s, {.text = kLongText, .icon = QMessageBox::Warning}},
        {u"message-question"_s,
         {.text = u"Test 1?"_s,
          .icon = QMessageBox::Question,
          .buttons = QMessageBox::Yes | QMessageBox::No | QMessageBox::Cancel}},
    };
    for (const auto& [name, message] : messages) {
        drawGallery(name, [&] { return std::make_unique<MessageDialog>(nullptr, message); });
    }
}

TEST(DialogGallery, FolderBrowser) {
    drawGallery(u"folder-browser"_s, [] {
        return std::make_unique<FolderBrowser>(nullptr, u"Archive"_s, u"/usr/share/fonts"_s);
    });
}

TEST(DialogGallery, Progress) {
    struct : ProgressSource {
        int percent() const override { return 40; }
    } job;
    const ProgressTexts texts{.message = u"ftp.example.org…"_s, .title = u"Vardex"_s};
    drawGallery(u"progress"_s,
                [&] { return std::make_unique<ProgressDialog>(nullptr, job, texts); });
}

}  // namespace
}  // namespace vardex
