#include "ui/framework/widgets.h"

#include <QAbstractItemView>
#include <QAbstractSlider>
#include <QAbstractSpinBox>
#include <QKeyEvent>
#include <QMouseEvent>
#include <QPainter>
#include <QScrollBar>
#include <QTabBar>

#include "ui/framework/dialog.h"

namespace vardex {
inline namespace framework {

// --- HeadingLabel --------------------------------------------------------------------------------

QFont HeadingLabel::fittingFont() const {
    QFont largest = font();
    largest.setBold(true);
    const double normal = QFontInfo(largest).pixelSize();
    for (double size = 2 * normal; size > normal; size -= 1) {
        largest.setPixelSize(qRound(size));
        const QRect needed = QFontMetrics(largest).boundingRect(rect(), Qt::TextWordWrap, text());
        if (rect().contains(needed)) break;
    }
    return largest;
}

void HeadingLabel::paintEvent(QPaintEvent*) {
    QPainter painter(this);
    painter.setFont(fittingFont());
    painter.drawText(rect(), Qt::AlignVCenter | Qt::TextWordWrap, text());
}

// --- DropDownBox ---------------------------------------------------------------------------------

void DropDownBox::showPopup() {
    opened_();
    const int wanted =
        view()->sizeHintForColumn(0) + view()->verticalScrollBar()->sizeHint().width();
    view()->setMinimumWidth(qMin(wanted, 2 * width()));
    QComboBox::showPopup();
}

// --- PageTabs ------------------------------------------------------------------------------------

namespace {
class AskingTabBar : public QTabBar {
public:
    explicit AskingTabBar(PageTabs* tabs) : QTabBar(tabs), tabs_(tabs) {}

protected:
    void mousePressEvent(QMouseEvent* event) override {
        const int tab = tabAt(event->pos());
        if (tab >= 0 && tab != currentIndex() && !tabs_->canLeavePage()) return;
        QTabBar::mousePressEvent(event);
    }
    void keyPressEvent(QKeyEvent* event) override {
        const int key = event->key();
        const bool back = key == Qt::Key_Left || key == Qt::Key_Home;
        const bool forth = key == Qt::Key_Right || key == Qt::Key_End;
        if (((back && currentIndex() > 0) || forth) && !tabs_->canLeavePage()) return;
        if (key == Qt::Key_Home || key == Qt::Key_End) {
            return setCurrentIndex(key == Qt::Key_Home ? 0 : count() - 1);
        }
        QTabBar::keyPressEvent(event);
    }
    void wheelEvent(QWheelEvent* event) override { event->ignore(); }

private:
    PageTabs* tabs_;
};
}  // namespace

PageTabs::PageTabs(Dialog& dialog, int id, QWidget* parent)
    : QTabWidget(parent), dialog_(dialog), id_(id) {
    setTabBar(new AskingTabBar(this));
    connect(this, &QTabWidget::currentChanged, this, [this] {
        dialog_.handleMessage({Msg::Selected, id_});
    });
}

bool PageTabs::canLeavePage() {
    return dialog_.handleMessage({Msg::Notify, id_, NotifyCodes::mayLeavePage}) != 1;
}

void PageTabs::keyPressEvent(QKeyEvent* event) {
    // Ctrl+Tab
    const bool switches = event->key() == Qt::Key_Tab || event->key() == Qt::Key_Backtab;
    if (switches && count() > 1 && !canLeavePage()) return;
    QTabWidget::keyPressEvent(event);
}

// --- the wheel -----------------------------------------------------------------------------------

namespace {
class WheelFilter : public QObject {
public:
    using QObject::QObject;
    bool eventFilter(QObject* object, QEvent* event) override {
        if (event->type() != QEvent::Wheel || static_cast<QWidget*>(object)->hasFocus())
            return false;
        event->ignore();
        return true;
    }
};
}  // namespace

void ignoreStrayWheel(QWidget* widget) {
    const bool hasValue = dynamic_cast<QComboBox*>(widget) ||
                          dynamic_cast<QAbstractSlider*>(widget) ||
                          dynamic_cast<QAbstractSpinBox*>(widget);
    if (!hasValue) return;
    widget->setFocusPolicy(Qt::StrongFocus);  // Qt's own policy takes the focus with the wheel
    widget->installEventFilter(new WheelFilter(widget));
}

}  // namespace framework
}  // namespace vardex
