#include "archive/patient_disk.h"

#include <atomic>
#include <deque>

#include "runtime/log.h"
#include "runtime/thread.h"

namespace vardex {

namespace {

/// A disk that works takes less for some pictures, and for all that waits at an end.
constexpr Milliseconds kUsual(500), kUsualEnd(2000);
/// One that is away for so long is not about to come back.
constexpr std::int64_t kPatienceMs = 30'000;
constexpr Milliseconds kBetweenAttempts(500);
/// The next pictures usually come sooner.
constexpr Milliseconds kIdle(2000);
/// For all destinations together.
constexpr std::int64_t kMostBytes = 256 << 20;
std::atomic<std::int64_t> waitingBytes{0};

struct Task {
    PatientDisk::Work work;
    std::int64_t bytes = 0;
    bool isDone = false;
};

}  // namespace

/// Shared with the thread that works.
struct PatientDisk::State {
    template <class Over>
    bool wait(std::unique_lock<std::mutex>& lock, Milliseconds usual, Over isOver);
    void serve(const StopToken& stop);
    void carryOut(Task& task, std::int64_t patienceEnd, const StopToken& stop);

    std::mutex mutex;
    std::condition_variable_any changed;
    std::deque<std::shared_ptr<Task>> tasks;
    std::int64_t waitsSince = 0;  ///< there has always been a task
    bool isServed = false;
    bool hasFailed = false;  ///< for the thread only
};

PatientDisk::PatientDisk() : state_(std::make_shared<State>()) {}

PatientDisk::Outcome PatientDisk::run(Work work, std::int64_t bytes) {
    State& state = *state_;
    const auto task = std::make_shared<Task>(std::move(work), bytes);
    std::unique_lock lock(state.mutex);
    if (state.tasks.empty()) state.waitsSince = tickMs();
    const bool isTaken = bytes == 0 || state.tasks.empty() ||
                         (tickMs() - state.waitsSince < kPatienceMs && waitingBytes < kMostBytes);
    if (isTaken) {
        waitingBytes += bytes;
        state.tasks.push_back(task);
        state.changed.notify_all();
    }
    if (!state.isServed) {
        lock.unlock();
        Background::run([served = state_](const StopToken& stop) { served->serve(stop); });
        lock.lock();
    }
    if (!isTaken) return Outcome::Refused;
    return state.wait(lock, kUsual, [&] { return task->isDone; }) ? Outcome::Done : Outcome::Waits;
}

void PatientDisk::finish() {
    std::unique_lock lock(state_->mutex);
    state_->wait(lock, kUsualEnd, [this] { return state_->tasks.empty(); });
}

/// So long after the disk began to hang nobody waits for it any more.
template <class Over>
bool PatientDisk::State::wait(std::unique_lock<std::mutex>& lock, Milliseconds usual, Over isOver) {
    return changed.wait_for(lock, timeUntil(waitsSince + usual.count()), isOver);
}

/// Until nothing has come for a while.
void PatientDisk::State::serve(const StopToken& stop) {
    std::unique_lock lock(mutex);
    if (std::exchange(isServed, true)) return;  // another one was faster
    while (changed.wait_for(lock, stop, kIdle, [this] { return !tasks.empty(); })) {
        const std::shared_ptr<Task> task = tasks.front();
        const std::int64_t patienceEnd = waitsSince + kPatienceMs;
        lock.unlock();
        carryOut(*task, patienceEnd, stop);
        waitingBytes -= task->bytes;
        lock.lock();
        task->isDone = true;
        tasks.pop_front();
        changed.notify_all();
    }
    isServed = false;
}

void PatientDisk::State::carryOut(Task& task, std::int64_t patienceEnd, const StopToken& stop) {
    try {
        while (!task.work() && tickMs() < patienceEnd && pause(stop, kBetweenAttempts)) {
        }
        hasFailed = false;
    } catch (const std::exception& error) {  // no memory
        if (!std::exchange(hasFailed, true))
            writeLog(u"A recording fails: %1"_s.arg(String::fromUtf8(error.what())));
    }
    task.work = nullptr;  // closes its file, which may take long as well
}

}  // namespace vardex
