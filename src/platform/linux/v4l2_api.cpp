#include "platform/linux/v4l2_api.h"

#include <fcntl.h>
#include <sys/ioctl.h>
#include <unistd.h>

#include <cerrno>

namespace vardex {

V4l2Api V4l2Api::system() {
    return {
        [](const std::string& path) {
            return ::open(path.c_str(), O_RDWR | O_NONBLOCK | O_CLOEXEC);
        },
        [](int fd) { ::close(fd); },
        [](int fd, unsigned long request, void* argument) {
            int result = 0;
            do result = ::ioctl(fd, request, argument);
            while (result < 0 && errno == EINTR);
            return result;
        },
    };
}

}  // namespace vardex
