#include "ui/settingsdialogs/update_prompt.h"

#include <QDialog>
#include <QKeyEvent>

#include "app/app_context.h"
#include "app/updates/update_messages.h"
#include "app/updates/updater.h"
#include "texts/amounts.h"
#include "texts/common_texts.h"
#include "texts/plural_text.h"
#include "texts/update_prompt.h"
#include "ui/settingsdialogs/update_run.h"
#include "ui/widgets/first_keys.h"
#include "ui/widgets/form.h"
#include "ui/widgets/translated.h"
#include "ui/widgets/windows.h"

namespace vardex {

namespace T = UpdatePromptTexts;
using Answer = UpdateAnswer::Kind;

namespace {

QComboBox* daysList(int selected) {
    constexpr int kMostDays = 30;
    QComboBox* list = comboBox([] {
        QList<std::pair<String, String>> items;
        for (std::uint32_t days = 1; days <= kMostDays; ++days)
            items.append({PluralText(AmountTexts::days()).format(days), String::number(days)});
        return items;
    });
    list->setCurrentIndex(std::min(selected, kMostDays) - 1);
    setSpokenName(list, T::days);
    return list;
}

class UpdatePromptDialog : public QDialog {
public:
    UpdatePromptDialog(const Updater& updater, QWidget* owner);
    UpdateAnswer answer() const;

protected:
    /// Escape would leave the question without an answer.
    void keyPressEvent(QKeyEvent* event) override {
        if (!event->matches(QKeySequence::Cancel)) QDialog::keyPressEvent(event);
    }

private:
    QComboBox* const days_;
    std::vector<std::pair<Answer, QRadioButton*>> choices_;
};

UpdatePromptDialog::UpdatePromptDialog(const Updater& updater, QWidget* owner)
    : QDialog(owner), days_(daysList(updater.choices().reminderDays())) {
    setTitle(this, T::title);
    setHelpTopic(this, T::helpTopic);
    auto* notice = new QLabel;
    notice->setWordWrap(true);
    keepTranslated(notice, [notice, &updater] {
        notice->setText(updateNotice(updater.state(), updater.canInstall()));
    });

    const std::pair<Answer, const Text&> all[] = {{Answer::Now, T::now},
                                                  {Answer::InDays, T::inDays},
                                                  {Answer::WhenOfferChanges, T::whenOfferChanges},
                                                  {Answer::WithNextVersion, T::withNextVersion},
                                                  {Answer::AlwaysAutomatic, T::alwaysAutomatic},
                                                  {Answer::Never, T::never}};
    QBoxLayout* choices = vbox({});
    for (const auto& [kind, text] : all) {
        QRadioButton* choice = radioButton(text);
        choices_.emplace_back(kind, choice);
        const bool installs = kind == Answer::Now || kind == Answer::AlwaysAutomatic;
        choice->setEnabled(updater.canInstall() || !installs);
        if (kind == Answer::InDays)
            choices->addLayout(hbox({choice, days_, LayoutItem::space()}));
        else
            choices->addWidget(choice);
        if (kind == Answer::InDays) enableWith(choice, {days_});
    }
    choices_[updater.canInstall() ? 0 : 1].second->setChecked(true);

    QPushButton* ok = button(CommonTexts::ok, [this] { accept(); });
    ok->setDefault(true);
    setLayout(vbox({heading(HeaderPicture::Update, T::heading), notice, choices,
                    hbox({LayoutItem::space(), ok})}));
}

UpdateAnswer UpdatePromptDialog::answer() const {
    UpdateAnswer answer{Answer::Now, days_->currentIndex() + 1};
    for (const auto& [kind, choice] : choices_)
        if (choice->isChecked()) answer.kind = kind;
    return answer;
}

}  // namespace

void askAboutUpdate(AppContext& context, QWidget* owner) {
    Updater& updater = context.updater();
    UpdatePromptDialog dialog(updater, owner);
    ignoreKeysAtFirst(dialog);
    if (dialog.exec() != QDialog::Accepted) return;
    const UpdateAnswer answer = dialog.answer();
    if (answer.kind != Answer::Now) {
        UpdateSettings choices(updater.choices().clone());
        applyAnswer(answer, updater.state(), choices, DateTime::now());
        updater.setChoices(choices);
    }
    if (answer.kind == Answer::Now || answer.kind == Answer::AlwaysAutomatic)
        runUpdate(context, owner, UpdateRun::Install);
}

}  // namespace vardex
