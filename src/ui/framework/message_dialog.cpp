#include "ui/framework/message_dialog.h"

#include <QFontMetrics>
#include <QLabel>
#include <algorithm>

#include "texts/common_texts.h"
#include "ui/framework/controls.h"
#include "ui/framework/dialog_units.h"

namespace vardex {
inline namespace framework {

namespace {

// In dialog units, for a text of one line; initialise() lets the window grow with the text.
constexpr int kMargin = 12;
constexpr int kIconSide = 24;
constexpr int kLine = 8;
constexpr int kWidth = 180;
constexpr int kWidestText = 300;
constexpr int kButtonWidth = 54, kButtonHeight = 14, kButtonGap = 6;

const Text& captionOf(Answer answer) {
    switch (answer) {
        case Answer::Cancel:
            return CommonTexts::cancel;
        case Answer::Yes:
            return CommonTexts::yes;
        case Answer::No:
            return CommonTexts::no;
        case Answer::Ok:
            break;
    }
    return CommonTexts::ok;
}

HeaderPicture pictureOf(MessageBox::Icon icon) {
    switch (icon) {
        case MessageBox::Icon::Information:
            return HeaderPicture::Information;
        case MessageBox::Icon::Question:
            return HeaderPicture::Question;
        case MessageBox::Icon::Warning:
            return HeaderPicture::Warning;
        case MessageBox::Icon::Error:
            return HeaderPicture::Error;
        case MessageBox::Icon::None:
            break;
    }
    return HeaderPicture::None;
}

bool hasIcon(const MessageBox& box) { return box.icon != MessageBox::Icon::None; }
int textLeft(const MessageBox& box) { return kMargin + (hasIcon(box) ? kIconSide + 10 : 0); }
/// The size of a text in as few lines as the width allows, no line much shorter than the others.
QSize evenLines(const QFontMetrics& metrics, const String& text, int width) {
    const auto sizeAt = [&](int room) {
        return metrics.boundingRect(QRect(0, 0, room, 10000), Qt::TextWordWrap, text).size();
    };
    QSize size = sizeAt(width);
    for (int room = width; room > width / 2; room -= 8) {
        const QSize narrower = sizeAt(room);
        if (narrower.height() > size.height()) break;
        size = narrower;
    }
    return size;
}

int contentHeight(const MessageBox& box) { return hasIcon(box) ? kIconSide : kLine; }

}  // namespace

std::vector<Answer> answersOf(MessageBox::Buttons buttons) {
    switch (buttons) {
        case MessageBox::Buttons::OkCancel:
            return {Answer::Ok, Answer::Cancel};
        case MessageBox::Buttons::YesNo:
            return {Answer::Yes, Answer::No};
        case MessageBox::Buttons::YesNoCancel:
            return {Answer::Yes, Answer::No, Answer::Cancel};
        case MessageBox::Buttons::Ok:
            break;
    }
    return {Answer::Ok};
}

Answer preferredAnswer(const MessageBox& box) {
    const std::vector<Answer> answers = answersOf(box.buttons);
    const auto found = std::find(answers.begin(), answers.end(), box.preferred);
    return found == answers.end() ? answers.front() : *found;
}

std::vector<ControlTemplate> MessageDialog::controlsFor(const MessageBox& box) {
    const int height = contentHeight(box);
    std::vector<ControlTemplate> controls{
        {kMessageLabel,
         ControlKind::Label,
         {textLeft(box), kMargin, kWidth - textLeft(box) - kMargin, height},
         {},
         Style::None,
         Anchors::both},
        {kIcon,
         ControlKind::Custom,
         {kMargin, kMargin, kIconSide, kIconSide},
         {},
         hasIcon(box) ? Style::None : Style::Hidden},
    };
    const std::vector<Answer> answers = answersOf(box.buttons);
    const int count = static_cast<int>(answers.size());
    int x = (kWidth - count * kButtonWidth - (count - 1) * kButtonGap) / 2;
    for (const Answer answer : answers) {
        controls.push_back({static_cast<int>(answer),
                            ControlKind::Button,
                            {x, 2 * kMargin + height, kButtonWidth, kButtonHeight},
                            captionOf(answer),
                            answer == preferredAnswer(box) ? Style::Default : Style::None,
                            {50, 100}});
        x += kButtonWidth + kButtonGap;
    }
    return controls;
}

MessageDialog::MessageDialog(const MessageBox& box)
    : Dialog(layout_),
      box_(box),
      controls_(controlsFor(box)),
      layout_{.id = 113,
              .width = kWidth,
              .height = 3 * kMargin + contentHeight(box) + kButtonHeight - 2,
              .controls = controls_},
      icon_(*this, kIcon, pictureOf(box.icon)) {}

void MessageDialog::applyTexts() {
    Dialog::applyTexts();
    setTitle(box_.caption);
    Control(*this, kMessageLabel).setText(box_.text);
}

void MessageDialog::initialise() {
    auto* label = static_cast<QLabel*>(controlWidget(kMessageLabel));
    label->setAlignment(Qt::AlignLeft | Qt::AlignVCenter);
    const int widest = DialogUnits(label->font()).x(kWidestText);
    const QSize needed = evenLines(label->fontMetrics(), box_.text, widest);
    // A pixel more: rounding must not break the last word.
    const QSize missing = (needed + QSize(1, 1) - label->size()).expandedTo({0, 0});
    widget()->setFixedSize(size() + missing);
    Control(*this, static_cast<int>(preferredAnswer(box_))).setFocus();
}

void MessageDialog::afterClose() { end(static_cast<int>(answersOf(box_.buttons).back())); }

int MessageDialog::onMessage(const Message& message) {
    if (message.msg != Msg::Clicked) return 0;
    // Escape comes as Cancel, whether there is such a button or not.
    const std::vector<Answer> answers = answersOf(box_.buttons);
    const auto found = std::find(answers.begin(), answers.end(), static_cast<Answer>(message.id));
    end(static_cast<int>(found == answers.end() ? answers.back() : *found));
    return 1;
}

}  // namespace framework
}  // namespace vardex
