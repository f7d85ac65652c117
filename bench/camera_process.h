#pragma once

#include <signal.h>
#include <sys/wait.h>
#include <unistd.h>

#include "support/loopback_camera.h"

namespace vardex {

/// A camera in a process of its own, so that it isn't measured.
class CameraProcess {
public:
    explicit CameraProcess(const LoopbackCamera::Options& options) {
        int ends[2];
        if (pipe(ends) != 0) std::abort();
        process_ = fork();
        if (process_ == 0) {
            const LoopbackCamera camera(options);
            const int port = camera.port();
            if (write(ends[1], &port, sizeof port) == sizeof port) ::pause();
            _exit(0);
        }
        if (read(ends[0], &port_, sizeof port_) != sizeof port_) std::abort();
        close(ends[0]);
        close(ends[1]);
    }
    ~CameraProcess() {
        kill(process_, SIGKILL);
        waitpid(process_, nullptr, 0);
    }
    int port() const { return port_; }

private:
    pid_t process_ = 0;
    int port_ = 0;
};

}  // namespace vardex
