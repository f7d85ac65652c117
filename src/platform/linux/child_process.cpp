#include "platform/linux/child_process.h"

#include <fcntl.h>
#include <poll.h>
#include <spawn.h>
#include <sys/syscall.h>
#include <sys/wait.h>
#include <unistd.h>

#include <QFile>
#include <csignal>

#include "platform/process_rules.h"

namespace vardex {

namespace {

/// Becomes readable when the process ends.
int openPidFd(int pid) { return static_cast<int>(syscall(SYS_pidfd_open, pid, 0)); }

std::vector<char*> pointersTo(std::vector<ByteString>& texts) {
    std::vector<char*> pointers;
    for (ByteString& text : texts) pointers.push_back(text.data());
    pointers.push_back(nullptr);
    return pointers;
}

}  // namespace

int startChild(const Command& command, const ChildStreams& streams) {
    std::vector<ByteString> texts{QFile::encodeName(programFile(command))};
    for (const String& argument : command.arguments) texts.push_back(toByteString(argument));
    const std::vector<char*> arguments = pointersTo(texts);

    posix_spawnattr_t attributes;
    posix_spawnattr_init(&attributes);
    posix_spawnattr_setflags(&attributes,
                             POSIX_SPAWN_SETSID | POSIX_SPAWN_SETSIGMASK | POSIX_SPAWN_SETSIGDEF);
    sigset_t signalSet;
    sigemptyset(&signalSet);
    posix_spawnattr_setsigmask(&attributes, &signalSet);
    sigfillset(&signalSet);
    posix_spawnattr_setsigdefault(&attributes, &signalSet);

    posix_spawn_file_actions_t files;
    posix_spawn_file_actions_init(&files);
    const auto connect = [&files](int stream, int ours, int mode) {
        if (ours >= 0)
            posix_spawn_file_actions_adddup2(&files, ours, stream);
        else
            posix_spawn_file_actions_addopen(&files, stream, "/dev/null", mode, 0);
    };
    connect(STDIN_FILENO, streams.input, O_RDONLY);
    connect(STDOUT_FILENO, streams.output, O_WRONLY);
    connect(STDERR_FILENO, -1, O_WRONLY);
    posix_spawn_file_actions_addclosefrom_np(&files, STDERR_FILENO + 1);
    if (!command.folder.isEmpty())
        posix_spawn_file_actions_addchdir_np(&files, QFile::encodeName(command.folder).constData());

    pid_t pid = 0;
    const int error =
        posix_spawnp(&pid, arguments[0], &files, &attributes, arguments.data(), environ);
    posix_spawn_file_actions_destroy(&files);
    posix_spawnattr_destroy(&attributes);
    return error == 0 ? pid : -error;
}

bool waitForEnd(int pid, const StopToken& stop, int timeMs) {
    const int fd = openPidFd(pid);
    if (fd < 0) return errno == ESRCH;
    const StopFd stopFd(stop);
    pollfd waits[] = {{fd, POLLIN, 0}, {stopFd.fd(), POLLIN, 0}};
    while (poll(waits, 2, timeMs) < 0 && errno == EINTR) {
    }
    close(fd);
    return waits[0].revents != 0;
}

void reapLater(int pid) {
    Background::run([pid](const StopToken& stop) {
        if (waitForEnd(pid, stop, -1)) waitpid(pid, nullptr, WNOHANG);
    });
}

}  // namespace vardex
