#include "ui/mainwindow/loss_window.h"

#include <QDialogButtonBox>
#include <QLabel>
#include <QPushButton>

#include "texts/common_texts.h"
#include "texts/program_name.h"
#include "ui/widgets/form.h"
#include "ui/widgets/picture_view.h"
#include "ui/widgets/translated.h"
#include "ui/widgets/windows.h"

namespace vardex {

LossWindow::LossWindow(LossList& losses) : losses_(losses), text_(new QLabel) {
    setWindowTitle(programName);
    text_->setTextFormat(Qt::PlainText);
    text_->setWordWrap(true);
    text_->setFixedWidth(70 * fontMetrics().averageCharWidth());
    keepTranslated(text_, [this] { text_->setText(losses_.text()); });

    auto* picture = new PictureView(HeaderPicture::Warning);
    QBoxLayout* content = hbox({picture, text_});
    content->setAlignment(picture, Qt::AlignTop);
    content->setSpacing(fontMetrics().height());
    QPushButton* ok = button(CommonTexts::ok, [this] {
        losses_.noteRead();
        accept();
    });
    auto* buttons = new QDialogButtonBox;
    buttons->addButton(ok, QDialogButtonBox::AcceptRole);
    setScrollingLayout(this, content, buttons);
    ok->setDefault(true);
    ok->setFocus();
}

void LossWindow::refresh() {
    const String text = losses_.text();
    losses_.noteShown(tickMs());
    if (text.isEmpty()) return reject();
    if (text == text_->text()) return;
    text_->setText(text);
    fitHeight(*this);
}

}  // namespace vardex
