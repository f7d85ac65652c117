#pragma once

#include <condition_variable>
#include <memory>
#include <mutex>
#include <optional>
#include <type_traits>

#include "runtime/thread.h"

namespace vardex {

/// Makes a call that may never return (a driver can hang) on a thread of its own. Nothing when the
/// limit or the stop comes first: then the call goes on alone, and its result is thrown away. So it
/// must hold everything that it uses, in shared pointers or copies.
template <class Call>
auto boundedCall(Milliseconds limit, const StopToken& stop, Call call)
    -> std::optional<std::invoke_result_t<Call>> {
    struct State {
        std::mutex mutex;
        std::condition_variable_any done;
        std::optional<std::invoke_result_t<Call>> result;
        bool isWaitedFor = true;
    };
    const auto state = std::make_shared<State>();
    Background::run([state, call = std::move(call)](const StopToken&) mutable {
        std::optional<std::invoke_result_t<Call>> result(call());
        const std::lock_guard guard(state->mutex);
        if (!state->isWaitedFor) return;
        state->result = std::move(result);
        state->done.notify_all();
    });
    std::unique_lock lock(state->mutex);
    state->done.wait_for(lock, stop, limit, [&] { return state->result.has_value(); });
    state->isWaitedFor = false;
    return std::move(state->result);
}

}  // namespace vardex
