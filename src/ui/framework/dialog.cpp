#include "ui/framework/dialog.h"

#include <QCloseEvent>
#include <QDialog>
#include <QGuiApplication>
#include <QScreen>

#include "runtime/log.h"
#include "texts/dialog_texts.h"
#include "ui/framework/attended.h"
#include "ui/framework/control_factory.h"
#include "ui/framework/custom_window.h"
#include "ui/framework/dialog_units.h"
#include "ui/framework/help.h"
#include "ui/framework/modal.h"
#include "ui/framework/timer_window.h"

namespace vardex {
inline namespace framework {

namespace {
Qt::WindowFlags flagsFor(DialogFrame frame) {
    switch (frame) {
        case DialogFrame::None:
            return Qt::Window | Qt::FramelessWindowHint;
        case DialogFrame::Resizable:
            return Qt::Dialog | Qt::WindowTitleHint | Qt::WindowSystemMenuHint |
                   Qt::WindowMaximizeButtonHint | Qt::WindowCloseButtonHint;
        case DialogFrame::Fixed:
            break;
    }
    return Qt::Dialog | Qt::WindowTitleHint | Qt::WindowSystemMenuHint | Qt::WindowCloseButtonHint;
}

/// A window that is going away tells nobody: who would listen may be gone before it.
void silence(QWidget* window) {
    if (!window) return;
    for (QObject* part : window->findChildren<QObject*>()) part->blockSignals(true);
}
}  // namespace

/// The window of a dialog. It never closes by itself: the dialog decides.
class DialogFrameWidget : public QDialog {
public:
    DialogFrameWidget(Dialog& dialog, QWidget* owner)
        : QDialog(owner, flagsFor(dialog.dialogTemplate().frame)), dialog_(dialog) {}

    /// Escape. Most dialogs have nothing with the id 2 and stay.
    void reject() override { dialog_.handleMessage({Msg::Clicked, EndCodes::cancel}); }

protected:
    void closeEvent(QCloseEvent* event) override {
        event->ignore();
        dialog_.onClose();
        dialog_.afterClose();
    }

private:
    Dialog& dialog_;
};

// --- showing -------------------------------------------------------------------------------------

Dialog::~Dialog() {
    // What the handlers work on is gone already.
    handlers_.clear();
    silence(widget());
    delete widget();
}

int Dialog::showModal(Window* owner) {
    if (!isAttended()) {
        writeLog(String("Nobody can see dialog %1: cancelled").arg(layout_.id));
        return EndCodes::cancel;
    }
    if (isValid()) return EndCodes::cancel;
    beforeShow();
    const QPointer<QDialog> window =
        new DialogFrameWidget(*this, owner ? owner->widget() : nullptr);
    create(window);
    onInitDialog();
    // A dialog may have ended itself while it was being prepared.
    if (!isValid()) return endCode_;
    const int code = runModal(*window);
    silence(window);
    delete window;
    return code ? code : EndCodes::cancel;
}

void Dialog::createModeless(Window* owner) {
    if (isValid()) widget()->raise();
    createHidden(owner);
    show();
}

void Dialog::createHidden(Window* owner) {
    if (isValid()) return;
    beforeShow();
    create(new DialogFrameWidget(*this, owner ? owner->widget() : nullptr));
    onInitDialog();
}

bool Dialog::createPage(QWidget* parent) {
    if (!parent || isValid()) return false;
    beforeShow();
    create(new QWidget(parent));
    return true;
}

void Dialog::end(int code) {
    if (!isValid()) return;
    closeChildren();
    endCode_ = code;
    auto* window = dynamic_cast<QDialog*>(widget());
    if (window && window->isModal()) return window->done(code);
    QWidget* closing = widget();
    closing->hide();
    silence(closing);
    releaseAll(closing);
    // Not at once: we may be inside one of its events.
    closing->deleteLater();
}

void Dialog::endAll() { endModals(EndCodes::cancel); }

void Dialog::create(QWidget* window) {
    setWidget(window);
    window->setObjectName(String::number(layout_.id));
    controls_ = makeControls(*this, *window);

    const DialogUnits units(window->font());
    templateSize_ = QSize(units.x(layout_.width), units.y(layout_.height));
    anchored_.clear();
    for (const ControlTemplate& control : layout_.controls) addAnchor(control.id, control.anchors);
    window->resize(templateSize_);
    if (window->isWindow()) {
        if (layout_.frame == DialogFrame::Fixed) window->setFixedSize(templateSize_);
        if (layout_.frame == DialogFrame::Resizable) {
            window->setMinimumSize(templateSize_);
            static_cast<QDialog*>(window)->setSizeGripEnabled(true);
        }
    }
    for (CustomWindow* custom : customWindows_) custom->attach(controlWidget(custom->templateId_));
    applyTexts();
    initialise();
}

// --- events --------------------------------------------------------------------------------------

int Dialog::handleMessage(const Message& message) {
    preHook(message);
    for (const Handler& handler : handlers_) {
        const bool meant = handler.from ? handler.from == message.from : handler.id == message.id;
        if (handler.msg == message.msg && meant) return handler.function(message);
    }
    return onMessage(message);
}

void Dialog::onHelp() {
    const String topic = layout_.helpTopic;
    if (!topic.isEmpty()) return Help::showTopicOrTell(this, topic);
    if (auto* parent = dynamic_cast<Dialog*>(parentWindow())) parent->onHelp();
}

bool Dialog::onHelpKey() {
    onHelp();
    return true;
}

void Dialog::propagateLook() {
    if (auto* parent = dynamic_cast<Dialog*>(parentWindow())) return parent->propagateLook();
    applyTexts();
}

// --- texts and places ----------------------------------------------------------------------------

void Dialog::applyTexts() {
    if (layout_.title) setTitle(DialogTexts::windowCaption(*layout_.title));
    for (const ControlTemplate& control : layout_.controls) {
        if (control.text) setControlText(controlWidget(control.id), *control.text);
    }
}

void Dialog::setTitle(const String& title) {
    if (isValid()) widget()->setWindowTitle(title);
}

String Dialog::placement() const {
    if (!isValid()) return {};
    const QRect frame = widget()->frameGeometry();
    return formatRectText(
        {frame.left(), frame.top(), frame.left() + frame.width(), frame.top() + frame.height()});
}

void Dialog::restorePlacement(const String& placement) {
    const RectText rect = parseRect(placement);
    if (!isValid() || rect.right <= 0 || rect.bottom <= 0) return;
    // The screen that it was on may be gone.
    const QPoint corner(rect.left, rect.top);
    if (QGuiApplication::screenAt(corner + QPoint(40, 10))) widget()->move(corner);
}

QWidget* Dialog::controlWidget(int id) const {
    const auto found = controls_.find(id);
    return found == controls_.end() ? nullptr : found->second.data();
}

void Dialog::addAnchor(int id, Anchors anchors) {
    QWidget* control = controlWidget(id);
    if (!control) return;
    if (anchors.right < 0) anchors.right = anchors.left;
    if (anchors.bottom < 0) anchors.bottom = anchors.top;
    const auto known = anchored_.find(id);
    anchored_[id] = {anchors, known == anchored_.end() ? control->geometry() : known->second.place};
}

bool Dialog::onSize(QSize) {
    applyAnchors();
    return false;
}

void Dialog::applyAnchors() {
    const QSize grown = size() - templateSize_;
    for (const auto& [id, anchored] : anchored_) {
        const Anchors& percent = anchored.anchors;
        QWidget* control = controlWidget(id);
        if (!control) continue;
        control->setGeometry(anchored.place.adjusted(
            grown.width() * percent.left / 100, grown.height() * percent.top / 100,
            grown.width() * percent.right / 100, grown.height() * percent.bottom / 100));
    }
}

}  // namespace framework
}  // namespace vardex
