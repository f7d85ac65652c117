#include "ui/widgets/path_field.h"

#include "texts/common_texts.h"
#include "ui/widgets/form.h"
#include "ui/widgets/translated.h"

namespace vardex {

PathField::PathField(const Text& browserTitle)
    : PathField([this, browserTitle](const String& start) {
          return browseForFolder(window(), browserTitle, start);
      }) {}

PathField::PathField(std::function<FileDialog()> fileDialog)
    : PathField([this, fileDialog = std::move(fileDialog)](const String& start) {
          FileDialog dialog = fileDialog();
          if (!start.isEmpty()) dialog.folder = start;
          return showFileDialog(window(), dialog);
      }) {}

PathField::PathField(Choose choose) : edit_(new QLineEdit) {
    browse_ = button(CommonTexts::browse, [this, choose = std::move(choose)] {
        const String chosen = choose(text());
        if (chosen.isEmpty() || chosen == text()) return;
        setText(chosen);
        if (onEdited) onEdited();
    });
    QLayout* row = hbox({{edit_, 1}, browse_});
    row->setContentsMargins(0, 0, 0, 0);
    setLayout(row);
    setFocusProxy(edit_);
    connect(edit_, &QLineEdit::textEdited, this, [this] {
        if (onEdited) onEdited();
    });
}

String PathField::text() const { return edit_->text(); }

void PathField::setText(const String& path) { edit_->setText(path); }

}  // namespace vardex
