#include "ui/mainwindow/skinned_dialog.h"

#include <QGuiApplication>
#include <QPainter>
#include <QScreen>
#include <QStyleHints>
#include <QWindow>
#include <algorithm>

#include "ui/mainwindow/skin_button.h"

namespace vardex {

namespace {

constexpr int kEdge = 5, kCorner = 10;
/// A double click on the band along the top maximises; its right end belongs to the buttons.
constexpr int kCaptionHeight = 24, kCaptionEnd = 100;

}  // namespace

SkinnedDialog::~SkinnedDialog() = default;

// --- the skin ------------------------------------------------------------------------------------

void SkinnedDialog::relayout(const SkinLayout& layout, const ZipReader& package) {
    pressed_ = focused_ = nullptr;
    elements_.clear();
    frameColor_ = layout.frameColor();
    frame_.setPictures(package, layout.framePictures());
    defaultSize_ = layout.defaultSize();
    for (const SkinButtonLayout& button : layout.buttons())
        addButton(button, layout.referenceSize(), package);
    if (isValid()) {
        widget()->setMinimumSize(layout.minimumSize().expandedTo(QSize(1, 1)));
        onSize(size());
        invalidate();
    }
}

void SkinnedDialog::addButton(const SkinButtonLayout& node, QSize reference,
                              const ZipReader& package) {
    SkinHost& host = *this;
    auto button = std::make_unique<SkinButton>(host, node.name());
    const RectText place = node.place(), percent = node.percent();
    button->setAnchor({.place = {place.left, place.top, place.right, place.bottom},
                       .reference = reference,
                       .x = percent.left,
                       .y = percent.top,
                       .width = percent.right,
                       .height = percent.bottom});
    button->setPictures(package, node.pictures());
    button->setCaption({.color = node.captionColor(),
                        .fontSize = node.fontSize() ? node.fontSize() : 8,
                        .shown = !node.isCaptionHidden()});
    button->setTabStop(node.isTabStop());
    button->setVisible(!node.isHidden());
    elements_.push_back(std::move(button));
}

SkinElement* SkinnedDialog::findElement(const String& name) const {
    const auto found = std::find_if(elements_.begin(), elements_.end(),
                                    [&](const auto& each) { return each->name() == name; });
    return found == elements_.end() ? nullptr : found->get();
}

void SkinnedDialog::setElementText(const String& name, const String& text) {
    if (SkinElement* element = findElement(name)) element->setText(text);
}

void SkinnedDialog::exchangeElements(const String& hidden, const String& shown) {
    SkinElement *before = findElement(hidden), *now = findElement(shown);
    if (now) now->setVisible(true);
    if (before && before->isFocused()) focusElement(now);
    if (before) before->setVisible(false);
}

void SkinnedDialog::setElementEnabled(const String& name, bool enabled) {
    SkinElement* element = findElement(name);
    if (!element) return;
    element->setEnabled(enabled);
    if (!enabled && element->isFocused()) focusNextElement(1);
}

// --- drawing -------------------------------------------------------------------------------------

void SkinnedDialog::initialise() {
    Dialog::initialise();
    widget()->setAttribute(Qt::WA_OpaquePaintEvent);
    widget()->setFocusPolicy(Qt::StrongFocus);
}

bool SkinnedDialog::onPaint(QPainter& painter) {
    frame_.draw(painter, size(), frameColor_);
    for (const auto& element : elements_)
        if (element->isVisible()) element->paint(painter);
    return true;
}

bool SkinnedDialog::onSize(QSize size) {
    for (const auto& element : elements_) element->anchorTo(size);
    return false;
}

void SkinnedDialog::redrawElement(const SkinElement& element) { invalidate(element.place()); }

// --- mouse ---------------------------------------------------------------------------------------

SkinElement* SkinnedDialog::elementAt(QPoint point) const {
    const auto found = std::find_if(elements_.begin(), elements_.end(),
                                    [&](const auto& each) { return each->hitTest(point); });
    return found == elements_.end() ? nullptr : found->get();
}

bool SkinnedDialog::pressElement(SkinElement& element) {
    if (pressed_) return false;
    pressed_ = &element;
    return true;
}

void SkinnedDialog::releaseElement(SkinElement& element) {
    if (pressed_ == &element) pressed_ = nullptr;
}

void SkinnedDialog::raiseSkinCommand(const String& name) { onSkinCommand(name); }

bool SkinnedDialog::onLButtonDown(QPoint point) {
    widget()->setFocus();
    SkinElement* element = elementAt(point);
    if (SkinElement* receiver = pressed_ ? pressed_ : element) receiver->onLButtonDown(point);
    if (element)
        focusElement(element);
    else if (!pressed_)
        beginDrag(point);
    return true;
}

bool SkinnedDialog::onLButtonUp(QPoint point) {
    drag_.active = false;
    if (SkinElement* receiver = pressed_ ? pressed_ : elementAt(point))
        receiver->onLButtonUp(point);
    return true;
}

bool SkinnedDialog::onMouseMove(QPoint point) {
    if (drag_.active) {
        drag(widget()->mapToGlobal(point));
        return true;
    }
    SkinElement* element = elementAt(point);
    if (SkinElement* receiver = pressed_ ? pressed_ : element) receiver->onMouseMove(point);

    const Qt::Edges edges = element || maximised_ ? Qt::Edges() : frameHitTest(point, size());
    const bool across = edges == Qt::LeftEdge || edges == Qt::RightEdge;
    const bool along = edges == Qt::TopEdge || edges == Qt::BottomEdge;
    const bool falling =
        edges == (Qt::LeftEdge | Qt::TopEdge) || edges == (Qt::RightEdge | Qt::BottomEdge);
    setCursor(!edges    ? Qt::ArrowCursor
              : across  ? Qt::SizeHorCursor
              : along   ? Qt::SizeVerCursor
              : falling ? Qt::SizeFDiagCursor
                        : Qt::SizeBDiagCursor);
    return true;
}

bool SkinnedDialog::onMouseLeave() {
    if (pressed_) pressed_->onMouseMove(QPoint(-1, -1));
    return false;
}

bool SkinnedDialog::onLButtonDblClk(QPoint point) {
    if (elementAt(point)) return onLButtonDown(point);  // two quick clicks are two clicks
    if (point.y() < kCaptionHeight && point.x() < size().width() - kCaptionEnd) toggleMaximised();
    return true;
}

// --- keys ----------------------------------------------------------------------------------------

void SkinnedDialog::focusElement(SkinElement* element) {
    if (!element || element == focused_) return;
    if (focused_) focused_->setFocused(false);
    focused_ = element;
    focused_->setFocused(true);
}

void SkinnedDialog::focusElements(int step) {
    widget()->setFocus();
    if (focused_) focused_->setFocused(false);
    focused_ = nullptr;
    focusNextElement(step);
}

void SkinnedDialog::focusNextElement(int step) {
    const int count = static_cast<int>(elements_.size());
    int at = step > 0 ? -1 : count;
    for (int i = 0; i < count; ++i)
        if (elements_[std::size_t(i)].get() == focused_) at = i;
    const bool fromElement = focused_ != nullptr;
    for (at += step;; at += step) {
        if (at < 0 || at >= count) {
            if (!fromElement || focusBehindElements()) return;
            return focusElements(step);
        }
        SkinElement& element = *elements_[std::size_t(at)];
        if (element.isVisible() && element.isEnabled() && element.isTabStop())
            return focusElement(&element);
    }
}

bool SkinnedDialog::onKeyDown(int key) {
    if (key == Qt::Key_Tab || key == Qt::Key_Backtab) {
        focusNextElement(key == Qt::Key_Tab ? 1 : -1);
        return true;
    }
    if (focused_) focused_->onKeyDown(key);
    return SkinElement::isPressingKey(key);
}

bool SkinnedDialog::onKeyUp(int key) {
    if (focused_) focused_->onKeyUp(key);
    return SkinElement::isPressingKey(key);
}

// --- moving and resizing -------------------------------------------------------------------------

Qt::Edges SkinnedDialog::frameHitTest(QPoint point, QSize window) {
    const int x = point.x(), y = point.y(), right = window.width(), bottom = window.height();
    if (x >= right - kCorner && y >= bottom - kCorner) return Qt::RightEdge | Qt::BottomEdge;
    Qt::Edges edges;
    if (x < kEdge) edges |= Qt::LeftEdge;
    if (x >= right - kEdge) edges |= Qt::RightEdge;
    if (y < kEdge) edges |= Qt::TopEdge;
    if (y >= bottom - kEdge) edges |= Qt::BottomEdge;
    return edges;
}

void SkinnedDialog::beginDrag(QPoint point) {
    if (maximised_) return;
    drag_ = {.active = true,
             .edges = frameHitTest(point, size()),
             .from = widget()->mapToGlobal(point),
             .place = widget()->geometry()};
}

void SkinnedDialog::drag(QPoint screenPoint) {
    const QPoint moved = screenPoint - drag_.from;
    if (!drag_.moved) {
        // Not at the press: the window system would swallow the second half of a double click.
        if (moved.manhattanLength() < QGuiApplication::styleHints()->startDragDistance()) return;
        drag_.moved = true;
        QWindow* window = widget()->windowHandle();
        if (window &&
            (drag_.edges ? window->startSystemResize(drag_.edges) : window->startSystemMove())) {
            drag_.active = false;
            return;
        }
    }
    QRect place = drag_.place;
    if (!drag_.edges) {
        widget()->move(place.topLeft() + moved);
        return;
    }
    const QSize least = widget()->minimumSize();
    if (drag_.edges & Qt::LeftEdge)
        place.setLeft(std::min(place.left() + moved.x(), place.right() + 1 - least.width()));
    if (drag_.edges & Qt::RightEdge)
        place.setRight(std::max(place.right() + moved.x(), place.left() - 1 + least.width()));
    if (drag_.edges & Qt::TopEdge)
        place.setTop(std::min(place.top() + moved.y(), place.bottom() + 1 - least.height()));
    if (drag_.edges & Qt::BottomEdge)
        place.setBottom(std::max(place.bottom() + moved.y(), place.top() - 1 + least.height()));
    widget()->setGeometry(place);
}

void SkinnedDialog::maximizeToWorkArea() {
    if (!isValid() || maximised_) return;
    maximised_ = true;
    restoredPlace_ = widget()->geometry();
    widget()->setGeometry(widget()->screen()->availableGeometry());
    widget()->setFocus();
    afterMaximize();
}

void SkinnedDialog::restoreRect() {
    if (!isValid() || !maximised_) return;
    maximised_ = false;
    widget()->setGeometry(restoredPlace_);
    widget()->setFocus();
    afterRestore();
}

}  // namespace vardex
