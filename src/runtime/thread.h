#pragma once

#include <atomic>
#include <condition_variable>
#include <functional>
#include <memory>
#include <mutex>
#include <optional>
#include <stop_token>
#include <thread>
#include <vector>

#include "runtime/datetime.h"
#include "runtime/text.h"

namespace vardex {

/// What a blocking operation takes, so that it ends at once when its thread is to stop.
/// A default-constructed token never stops.
using StopToken = std::stop_token;

/// Waits; false when the stop came first.
bool pause(const StopToken& stop, Milliseconds time);

/// A file descriptor that becomes readable when the stop comes, for poll().
class StopFd {
public:
    explicit StopFd(StopToken stop);
    ~StopFd();
    StopFd(const StopFd&) = delete;
    StopFd& operator=(const StopFd&) = delete;
    int fd() const { return fd_; }

private:
    struct Signal {
        int fd;
        void operator()() const noexcept;
    };
    int fd_;
    std::optional<std::stop_callback<Signal>> callback_;
};

/// A thread that can be asked to stop wherever it waits, and started again.
///
/// Make it the last member of its object: its destructor waits for the body, and the body uses the
/// members before it. An exception that leaves the body is logged and ends only this thread.
class Thread {
public:
    using Body = std::function<void(Thread&)>;

    /// The name is what debuggers and `top` show, 15 characters of it.
    Thread(String name, Body body);
    ~Thread();
    Thread(const Thread&) = delete;
    Thread& operator=(const Thread&) = delete;

    /// Does nothing while the thread runs. False when the system refuses a thread.
    bool start(const String& argument = {});

    bool isRunning() const;
    void requestStop();
    /// Waits without a limit, so never while holding a lock that the body may want. Called by the
    /// thread itself it only requests the stop.
    void stopAndWait();
    /// False when the thread still runs after the limit, or when the stop comes first.
    bool waitEnd(Milliseconds limit, const StopToken& stop = {});

    // For the body:
    bool isStopRequested() const;
    StopToken stopToken() const;
    const String& argument() const { return argument_; }
    /// Waits; false when a stop or a wake() came first. A wake() that came before the pause counts.
    bool pause(Milliseconds time);
    /// Waits until a stop or a wake() comes.
    void pause();

    /// Ends the current or the next pause.
    void wake();

private:
    struct State;
    String name_;
    Body body_;
    String argument_;
    std::shared_ptr<State> state_;
    std::thread thread_;
};

/// Does the work for every number below `count`, on up to `threads` threads at once, and returns
/// when all is done. After a stop nothing new is begun.
void forEachAtOnce(int count, int threads, const StopToken& stop,
                   const std::function<void(int)>& work);

/// Work that nobody waits for, each piece on its own thread. The program waits for all of it, with
/// a limit, before it destroys what the work may use.
class Background {
public:
    using Work = std::function<void(const StopToken&)>;
    static void run(Work work);
    /// For calls into a driver, which no stop can interrupt: the program's end hardly waits for it.
    static void runPerhapsForEver(Work work);
    /// Asks all work to stop and waits for it; false when some still runs after the limit.
    static bool drain(Milliseconds limit);
};

}  // namespace vardex
