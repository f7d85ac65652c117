#pragma once

#include "ui/framework/message_box.h"
#include "ui/framework/picture_control.h"

namespace vardex {
inline namespace framework {

/// The window of a message: as large as its text needs. The ids of its buttons are the answers.
class MessageDialog : public Dialog {
public:
    explicit MessageDialog(const MessageBox& box);

    static constexpr int kMessageLabel = 101;
    static constexpr int kIcon = 102;

protected:
    void applyTexts() override;
    void initialise() override;
    void afterClose() override;
    int onMessage(const Message& message) override;

private:
    static std::vector<ControlTemplate> controlsFor(const MessageBox& box);

    MessageBox box_;
    std::vector<ControlTemplate> controls_;
    DialogTemplate layout_;
    PictureControl icon_;
};

/// What the box's buttons answer, in their order. The last one is the careful one.
std::vector<Answer> answersOf(MessageBox::Buttons buttons);
/// The answer of the button that Enter presses.
Answer preferredAnswer(const MessageBox& box);

}  // namespace framework
}  // namespace vardex
