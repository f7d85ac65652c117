#include "ui/sourcedialogs/source_selection_dialog.h"

#include <QComboBox>

#include "net/url.h"
#include "texts/source_selection.h"
#include "ui/widgets/form.h"
#include "ui/widgets/windows.h"

namespace vardex {

namespace T = SourceSelectionTexts;

SourceSelectionDialog::SourceSelectionDialog(AppContext& context,
                                             std::vector<SourceSettings> candidates, QWidget* owner)
    : QDialog(owner), candidates_(std::move(candidates)), preview_(new LivePreview(context)) {
    setTitle(this, T::title);
    setHelpTopic(this, T::helpTopic);

    auto* list = new QComboBox;
    for (const SourceSettings& candidate : candidates_) list->addItem(candidate.name());
    connect(list, &QComboBox::currentIndexChanged, this, [this](int index) { choose(index); });

    details_->setWordWrap(true);
    QSizePolicy wide = details_->sizePolicy();
    wide.setHorizontalPolicy(QSizePolicy::Expanding);  // else it gets too few lines
    details_->setSizePolicy(wide);
    auto* form = new Form;
    form->addWideRow(T::instruction, list);
    form->addRow(T::details, details_);
    setLayout(
        vbox({heading(HeaderPicture::Camera, T::heading), form, {preview_, 1}, okCancel(this)}));
    choose(0);
}

void SourceSelectionDialog::choose(int index) {
    chosen_ = static_cast<std::size_t>(std::max(0, index));
    details_->setText(UrlTools::withoutPassword(source().address()));
    preview_->setSource(source(), LivePreview::WhenOff::ShowOnePicture);
}

}  // namespace vardex
