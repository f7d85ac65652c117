#include "ui/mainwindow/mail_direct_dialog.h"

#include "net/http_client.h"
#include "net/service_addresses.h"
#include "runtime/lists.h"
#include "runtime/version.h"
#include "texts/about.h"
#include "texts/common_texts.h"
#include "ui/framework/message_box.h"
#include "ui/framework/progress_window.h"

namespace vardex {

namespace {
using Id = MailDirectDialog::Id;

constexpr ControlTemplate kControls[] = {
    {Id::NameLabel, ControlKind::Label, {10, 12, 78, 9}, MailDirectTexts::name},
    {Id::NameEdit, ControlKind::Edit, {92, 10, 162, 13}},
    {Id::EmailLabel, ControlKind::Label, {10, 30, 78, 9}, MailDirectTexts::email},
    {Id::EmailEdit, ControlKind::Edit, {92, 28, 162, 13}},
    {Id::ContentLabel, ControlKind::Label, {10, 48, 244, 9}, MailDirectTexts::content},
    {Id::MessageEdit, ControlKind::Edit, {10, 60, 244, 72}, {}, Style::MultiLine},
    {Id::OkButton, ControlKind::Button, {146, 142, 52, 14}, CommonTexts::ok, Style::Default},
    {Id::CancelButton, ControlKind::Button, {202, 142, 52, 14}, CommonTexts::cancel},
};
constexpr DialogTemplate kLayout{.id = 114,
                                 .width = 264,
                                 .height = 166,
                                 .controls = kControls,
                                 .title = MailDirectTexts::title,
                                 .helpTopic = AboutTexts::helpTopic};
}  // namespace

MailDirectJob::MailDirectJob(Letter letter)
    : letter_(std::move(letter)),
      thread_(QStringLiteral("letter"), [this](Thread& thread) { run(thread.stopToken()); }) {
    thread_.start();
}

int MailDirectJob::percent() const {
    return ended_ ? 100 : static_cast<int>((tickMs() - startTick_) / 100 % 100);
}

void MailDirectJob::run(const StopToken& stop) {
    using UrlTools::formEncode;
    const ByteString body = "version=" + formEncode(ByteString(programVersion())) +
                            "&email=" + formEncode(letter_.email) +
                            "&name=" + formEncode(letter_.name) +
                            "&message=" + formEncode(letter_.message);
    const ByteString answer =
        HttpClient().get(ServiceAddresses::current().makers, {.body = body, .stop = stop});
    succeeded_ = !answer.isEmpty() && !containsNoCase(toString(answer), QStringLiteral("error"));
    ended_ = true;
}

MailDirectDialog::MailDirectDialog() : Dialog(kLayout) {
    on(Msg::Clicked, OkButton, [this] { onOk(); });
    for (const int id : {int(CancelButton), EndCodes::cancel})
        on(Msg::Clicked, id, [this] { end(EndCodes::cancel); });
}

void MailDirectDialog::onOk() {
    const MailDirectJob job({name_.text(), email_.text(), joinLines(message_.lines())});
    const bool ended = ProgressWindow::run(this, job,
                                           {.message = MailDirectTexts::progressText,
                                            .caption = MailDirectTexts::progressTitle,
                                            .button = CommonTexts::cancel});
    if (ended && job.hasSucceeded()) return end(EndCodes::ok);
    if (!ended) return;  // cancelled
    showMessage(this, {.text = MailDirectTexts::failureText,
                       .caption = MailDirectTexts::failureCaption,
                       .icon = MessageBox::Icon::Warning});
}

}  // namespace vardex
