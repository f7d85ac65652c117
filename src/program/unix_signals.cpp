#include "program/unix_signals.h"

#include <sys/eventfd.h>
#include <unistd.h>

#include <csignal>
#include <cstdint>

namespace vardex {

namespace {

int eventFd() {
    static const int fd = eventfd(0, EFD_CLOEXEC | EFD_NONBLOCK);
    return fd;
}

void onSignal(int) {
    limitEnd();
    const std::uint64_t one = 1;
    [[maybe_unused]] const auto written = write(eventFd(), &one, sizeof one);
}

}  // namespace

UnixSignals::UnixSignals(std::function<void()> quit) : notifier_(eventFd(), QSocketNotifier::Read) {
    QObject::connect(&notifier_, &QSocketNotifier::activated, &notifier_, [quit = std::move(quit)] {
        std::uint64_t count = 0;
        [[maybe_unused]] const auto got = read(eventFd(), &count, sizeof count);
        quit();
    });
    struct sigaction action {};
    action.sa_handler = onSignal;
    action.sa_flags = SA_RESTART;
    for (const int signal : {SIGTERM, SIGINT, SIGHUP}) sigaction(signal, &action, nullptr);
    // A peer that hangs up is an error of its connection, not ours.
    std::signal(SIGPIPE, SIG_IGN);
}

void limitEnd() {
    constexpr unsigned kLongestSeconds = 30;
    // No handler: a thread that waits for a disk runs none. Only the first call counts.
    if (const unsigned left = alarm(kLongestSeconds)) alarm(left);
}

}  // namespace vardex
