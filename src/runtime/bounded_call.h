#pragma once

#include <QScopeGuard>
#include <condition_variable>
#include <functional>
#include <memory>
#include <mutex>
#include <optional>
#include <type_traits>

#include "runtime/thread.h"

namespace vardex {

/// A call that may never return (a driver can hang), on a thread of its own. It must hold
/// everything that it uses, in shared pointers or copies: it may outlive this object.
template <class Result>
class BoundedCall {
public:
    /// Only when none is under way.
    void start(std::function<Result()> call) {
        state_ = std::make_shared<State>();
        Background::runPerhapsForEver([state = state_, call = std::move(call)](const StopToken&) {
            std::optional<Result> result;
            const auto end = qScopeGuard([&] {  // also when the call throws
                const std::lock_guard guard(state->mutex);
                state->result = std::move(result);
                state->isOver = true;
                state->done.notify_all();
            });
            result.emplace(call());
        });
    }
    /// Begun, and its result not fetched yet.
    bool isUnderWay() const { return state_ != nullptr; }

    /// The result, once; nothing when the call has failed. Also nothing when the limit or the stop
    /// comes first: then the call is still under way, and may be waited for again.
    std::optional<Result> wait(Milliseconds limit, const StopToken& stop) {
        if (!state_) return std::nullopt;
        std::unique_lock lock(state_->mutex);
        if (!state_->done.wait_for(lock, stop, limit, [&] { return state_->isOver; }))
            return std::nullopt;
        std::optional<Result> result = std::move(state_->result);
        lock.unlock();
        state_.reset();
        return result;
    }

private:
    struct State {
        std::mutex mutex;
        std::condition_variable_any done;
        std::optional<Result> result;
        bool isOver = false;
    };
    std::shared_ptr<State> state_;
};

/// Makes such a call once. What it answers after the limit or the stop is thrown away.
template <class Call>
auto boundedCall(Milliseconds limit, const StopToken& stop, Call call) {
    BoundedCall<std::invoke_result_t<Call>> bounded;
    bounded.start(std::move(call));
    return bounded.wait(limit, stop);
}

}  // namespace vardex
