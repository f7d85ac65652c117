#include "runtime/gui_post.h"

#include <QCoreApplication>
#include <QEvent>
#include <QThread>
#include <mutex>
#include <vector>

namespace vardex {

namespace {

/// Qt's event only rings the bell; the functions wait in a queue of our own.
class GuiQueue : public QObject {
public:
    GuiQueue() { moveToThread(QCoreApplication::instance()->thread()); }

    void add(std::function<void()> function) {
        const std::lock_guard guard(mutex_);
        functions_.push_back(std::move(function));
        if (functions_.size() == 1) QCoreApplication::postEvent(this, new QEvent(QEvent::User));
    }

    bool event(QEvent* event) override {
        if (event->type() != QEvent::User) return QObject::event(event);
        std::vector<std::function<void()>> functions;
        {
            const std::lock_guard guard(mutex_);
            functions.swap(functions_);
        }
        for (const auto& function : functions) function();
        return true;
    }

private:
    std::mutex mutex_;
    std::vector<std::function<void()>> functions_;
};

}  // namespace

void postToGui(std::function<void()> function) {
    if (!QCoreApplication::instance()) return;
    static GuiQueue& queue = *new GuiQueue;  // never destroyed: late threads may still post
    queue.add(std::move(function));
}

bool isGuiThread() {
    const QCoreApplication* application = QCoreApplication::instance();
    return application && application->thread() == QThread::currentThread();
}

}  // namespace vardex
