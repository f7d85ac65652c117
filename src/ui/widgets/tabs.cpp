#include "ui/widgets/tabs.h"

#include <QKeyEvent>
#include <QMouseEvent>
#include <QShortcut>
#include <QTabBar>

#include "ui/widgets/translated.h"
#include "ui/widgets/windows.h"

namespace vardex {

class AskingTabBar : public QTabBar {
public:
    explicit AskingTabBar(Tabs* tabs) : QTabBar(tabs), tabs_(tabs) {}

protected:
    void mousePressEvent(QMouseEvent* event) override {
        const int tab = tabAt(event->pos());
        if (tab >= 0 && tab != currentIndex() && !tabs_->canLeave()) return;
        QTabBar::mousePressEvent(event);
    }
    void keyPressEvent(QKeyEvent* event) override {
        const int key = event->key();
        const bool back = key == Qt::Key_Left || key == Qt::Key_Home;
        const bool forth = key == Qt::Key_Right || key == Qt::Key_End;
        const bool leaves = (back && currentIndex() > 0) || (forth && currentIndex() < count() - 1);
        if (leaves && !tabs_->canLeave()) return;
        if (key == Qt::Key_Home || key == Qt::Key_End) {
            return setCurrentIndex(back ? 0 : count() - 1);
        }
        QTabBar::keyPressEvent(event);
    }
    void wheelEvent(QWheelEvent* event) override { event->ignore(); }

private:
    Tabs* tabs_;
};

Tabs::Tabs(QWidget* parent) : QTabWidget(parent) {
    setTabBar(new AskingTabBar(this));
    // The page's help, also while no field has the focus.
    connect(new QShortcut(QKeySequence::HelpContents, this), &QShortcut::activated, this, [this] {
        QWidget *page = currentWidget(), *field = window()->focusWidget();
        showHelp(page->isAncestorOf(field) ? field : page);
    });
}

void Tabs::addPage(QWidget* page, const Text& caption) {
    addTab(page, caption);
    keepTranslated(page, [this, page, caption] { setTabText(indexOf(page), caption); });
}

void Tabs::keyPressEvent(QKeyEvent* event) {
    // Ctrl+Tab
    const bool switches = event->key() == Qt::Key_Tab || event->key() == Qt::Key_Backtab;
    if (switches && count() > 1 && !canLeave()) return;
    QTabWidget::keyPressEvent(event);
}

}  // namespace vardex
