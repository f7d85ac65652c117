#pragma once

#include "runtime/bounded_call.h"

class QWidget;

namespace vardex {

/// Calls `wait` until it returns true. After a moment a progress window opens, which the user can
/// close. After `patience` the user is told that the disk is not responding.
void waitForDisk(QWidget* owner, Milliseconds patience,
                 const std::function<bool(Milliseconds limit, const StopToken& stop)>& wait);

/// Asks a disk, which may be on the network and never respond. The windows and the schedule go on
/// meanwhile. `nullopt` if there is no answer: the user knows why. `question` must own copies or
/// shared pointers of everything it uses.
template <class Question>
auto askDisk(QWidget* owner, Question question, Milliseconds patience = std::chrono::seconds(20)) {
    BoundedCall<std::invoke_result_t<Question>> call;
    call.start(std::move(question));
    std::optional<std::invoke_result_t<Question>> answer;
    waitForDisk(owner, patience, [&](Milliseconds limit, const StopToken& stop) {
        answer = call.wait(limit, stop);
        return answer.has_value();
    });
    return answer;
}

}  // namespace vardex
