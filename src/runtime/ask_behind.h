#pragma once

#include "runtime/gui_post.h"
#include "runtime/thread.h"

namespace vardex {

/// Asks something that may take long, or for ever, on a thread of its own; `show` gets the answer
/// on the GUI thread unless the owner's token is gone by then. Called there, too. `ask` holds what
/// it uses in copies or shared pointers.
template <class Ask, class Show>
void askBehind(const std::weak_ptr<void>& alive, Ask ask, Show show) {
    Background::runPerhapsForEver(
        [ask = std::move(ask), show = whileAlive(alive, std::move(show))](const StopToken&) {
            postToGui([show, answer = ask()] { show(answer); });
        });
}

}  // namespace vardex
