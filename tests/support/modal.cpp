#include "support/modal.h"

#include <gtest/gtest.h>

#include <QApplication>
#include <QDialog>
#include <QElapsedTimer>
#include <QKeyEvent>
#include <QTest>
#include <QTimer>

namespace vardex {

namespace {
constexpr int kPatienceMs = 5000;
}

void whenModal(int id, std::function<void(QWidget&)> act) {
    auto* look = new QTimer(qApp);
    QElapsedTimer waited;
    waited.start();
    QObject::connect(look, &QTimer::timeout, look, [=] {
        QWidget* window = QApplication::activeModalWidget();
        const bool open =
            window && window->isVisible() && window->objectName() == QString::number(id);
        if (!open && waited.elapsed() < kPatienceMs) return;
        look->stop();
        look->deleteLater();
        if (open) return act(*window);
        ADD_FAILURE() << "Window " << id << " did not open";
        if (auto* dialog = dynamic_cast<QDialog*>(window)) dialog->done(2);
    });
    look->start(1);
}

QWidget& controlOf(QWidget& window, int id) {
    auto* control = window.findChild<QWidget*>(QString::number(id));
    if (!control) {
        ADD_FAILURE() << "No control " << id;
        std::abort();
    }
    return *control;
}

void click(QWidget& window, int id) {
    QWidget& control = controlOf(window, id);
    // The mark of a check box or radio button is at its left.
    QTest::mouseClick(&control, Qt::LeftButton, {}, QPoint(8, control.height() / 2));
}

void typeInto(QWidget& window, int id, const QString& text) {
    QWidget& control = controlOf(window, id);
    control.setFocus();
    QTest::keyClick(&control, Qt::Key_A, Qt::ControlModifier);
    QTest::keyClick(&control, Qt::Key_Delete);
    for (const QChar letter : text) {  // QTest knows no letters beyond ASCII
        QKeyEvent press(QEvent::KeyPress, 0, Qt::NoModifier, letter);
        QCoreApplication::sendEvent(&control, &press);
    }
}

}  // namespace vardex
