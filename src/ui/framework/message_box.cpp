#include "ui/framework/message_box.h"

#include <algorithm>
#include <cstdio>

#include "runtime/gui_post.h"
#include "runtime/log.h"
#include "ui/framework/attended.h"
#include "ui/framework/message_dialog.h"

namespace vardex {
inline namespace framework {

namespace {

std::function<Answer(const MessageBox&)> answerFunction;

/// The answer of a box that needs no window: a test gives it, or nobody could see the box.
std::optional<Answer> answerWithoutWindow(const MessageBox& box) {
    if (answerFunction) return answerFunction(box);
    if (isAttended()) return {};
    const String line = String("%1: %2").arg(box.caption, box.text);
    writeLog(line);
    std::fprintf(stderr, "%s\n", toByteString(line).constData());
    return preferredAnswer(box);
}

/// Goes away when it has been read.
class Notice : public MessageDialog {
public:
    using MessageDialog::MessageDialog;

private:
    void closeChildren() override {
        postToGui([this] { delete this; });
    }
};

}  // namespace

Answer showMessage(Window* owner, const MessageBox& box) {
    if (const auto answer = answerWithoutWindow(box)) return *answer;
    const auto answer = static_cast<Answer>(MessageDialog(box).showModal(owner));
    // Ended from outside, a box without Cancel has got its careful answer.
    const std::vector<Answer> answers = answersOf(box.buttons);
    return std::ranges::count(answers, answer) ? answer : answers.back();
}

void showMessage(Window* owner, const String& text, MessageBox::Icon icon) {
    showMessage(owner, MessageBox{.text = text, .icon = icon});
}

void showNotice(const MessageBox& box) {
    if (!answerWithoutWindow(box)) (new Notice(box))->createModeless();
}

void answerMessagesWith(std::function<Answer(const MessageBox&)> answer) {
    answerFunction = std::move(answer);
}

}  // namespace framework
}  // namespace vardex
