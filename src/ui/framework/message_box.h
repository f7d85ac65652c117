#pragma once

#include <functional>

#include "texts/dialog_texts.h"
#include "ui/framework/window.h"

namespace vardex {
inline namespace framework {

/// The values are what the settings and older code know as answers.
enum class Answer { Ok = 1, Cancel = 2, Yes = 6, No = 7 };

struct MessageBox {
    enum class Buttons { Ok, OkCancel, YesNo, YesNoCancel };
    enum class Icon { None, Information, Question, Warning, Error };

    String text = {};  ///< plain text
    String caption = DialogTexts::messageCaption;
    Buttons buttons = Buttons::Ok;
    Icon icon = Icon::None;
    /// What Enter answers, and what counts as answered where nobody sees it. The first button when
    /// the box has no such button.
    Answer preferred = Answer::Ok;
};

/// Waits for the answer. Closing the box is Cancel, or No, or Ok, whichever it has.
Answer showMessage(Window* owner, const MessageBox& box);
/// For a text with one OK button, which is most of them.
void showMessage(Window* owner, const String& text, MessageBox::Icon icon = MessageBox::Icon::None);
/// Stays on the screen while the program goes on.
void showNotice(const MessageBox& box);

/// For tests: answers in place of a person. An empty function shows boxes again.
void answerMessagesWith(std::function<Answer(const MessageBox&)> answer);

}  // namespace framework
}  // namespace vardex
