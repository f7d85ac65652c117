#include "app/app_context.h"
#include "texts/zone_mask.h"
#include "ui/sourcedialogs/source_windows.h"
#include "ui/sourcedialogs/zone_mask_editor.h"
#include "ui/widgets/form.h"
#include "ui/widgets/translated.h"
#include "ui/widgets/windows.h"

namespace vardex {

namespace {

namespace T = ZoneMaskTexts;

class ZoneMaskDialog : public QDialog {
public:
    ZoneMaskDialog(AppContext& context, const SourceSettings& source, const ZoneSettings& zone,
                   QWidget* owner);
    void accept() override;

private:
    ZoneSettings zone_;
    ZoneMaskEditor* editor_;
};

ZoneMaskDialog::ZoneMaskDialog(AppContext& context, const SourceSettings& source,
                               const ZoneSettings& zone, QWidget* owner)
    : QDialog(owner), zone_(zone), editor_(new ZoneMaskEditor(context, zone)) {
    setTitle(this, T::title);
    setHelpTopic(this, T::helpTopic);
    setSizeGripEnabled(true);
    keepTranslated(editor_, [this] { editor_->setAccessibleName(T::picture); });
    editor_->setMinimumSize(editor_->sizeHint());
    editor_->setSource(source, LivePreview::WhenOff::ShowOnePicture);

    auto* brush = slider(1, 2);
    connect(brush, &QSlider::valueChanged, editor_, &ZoneMaskEditor::setBrush);
    auto* tools = new QWidget;
    auto* rows = new Form(tools);
    rows->setContentsMargins({});
    rows->addRow(T::brushSize, withValue(brush, [](int size) { return String::number(size); }));
    rows->addRow(hbox({button(T::clear, [this] { editor_->clear(); }),
                       button(T::selectAll, [this] { editor_->selectAll(); }),
                       button(T::inverse, [this] { editor_->invert(); }), LayoutItem::space()}));
    tools->setEnabled(false);
    editor_->onPictureSize = [=, this] {
        tools->setEnabled(true);
        brush->setMaximum(largestBrush(editor_->area()));
        brush->setValue(brush->maximum() / 8);
    };

    QDialogButtonBox* buttons = okCancelHelp(this);
    setLayout(vbox({paragraph(T::instruction), {editor_, 1}, tools, buttons}));
}

void ZoneMaskDialog::accept() {
    editor_->store(zone_);
    QDialog::accept();
}

}  // namespace

bool editZoneMask(AppContext& context, const SourceSettings& source, ZoneSettings zone,
                  QWidget* owner) {
    return ZoneMaskDialog(context, source, zone, owner).exec() == QDialog::Accepted;
}

}  // namespace vardex
