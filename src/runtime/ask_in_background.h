#pragma once

#include <QPointer>

#include "runtime/gui_post.h"
#include "runtime/thread.h"

namespace vardex {

/// Asks something that may take long, or for ever, on a thread of its own. `show` gets the answer
/// on the GUI thread, unless the owner has been destroyed. Call it on the GUI thread. `ask` must
/// own copies or shared pointers of everything it uses.
template <class Ask, class Show>
void askInBackground(QObject* owner, Ask ask, Show show) {
    Background::runPerhapsForEver(
        [owner = QPointer(owner), ask = std::move(ask), show = std::move(show)](const StopToken&) {
            postToGui([owner, show, answer = ask()] {
                if (owner) show(answer);
            });
        });
}

}  // namespace vardex
