#include "platform/linux/v4l2_list.h"

#include <linux/videodev2.h>
#include <poll.h>
#include <sys/inotify.h>
#include <unistd.h>

#include <QDir>
#include <QFileInfo>
#include <algorithm>
#include <cstring>

#include "platform/linux/v4l2_panels.h"
#include "runtime/log.h"

namespace vardex {

namespace {

constexpr int kSettlingMs = 500;

/// True when the events in the buffer are about video devices.
bool concernsVideo(const char* bytes, ssize_t size) {
    for (ssize_t at = 0; at < size;) {
        inotify_event event{};
        std::memcpy(&event, bytes + at, sizeof event);
        if (event.len > 0 && std::strncmp(bytes + at + sizeof event, "video", 5) == 0) return true;
        at += static_cast<ssize_t>(sizeof event + event.len);
    }
    return false;
}

}  // namespace

std::vector<DeviceInfo> V4l2List::devices() const {
    struct Found {
        String place;
        int node;
        DeviceInfo device;
    };
    std::vector<Found> found;
    const QDir folder(sysFolder_);
    for (const String& name : folder.entryList({QStringLiteral("video*")}, QDir::AllEntries)) {
        const std::string path = "/dev/" + name.toStdString();
        const V4l2Handle device(api_, path);
        v4l2_capability capability{};
        if (!device.call(VIDIOC_QUERYCAP, capability)) continue;
        // A USB camera also shows a node that has no pictures, only data about them.
        const std::uint32_t can = (capability.capabilities & V4L2_CAP_DEVICE_CAPS)
                                      ? capability.device_caps
                                      : capability.capabilities;
        if (!(can & V4L2_CAP_VIDEO_CAPTURE) || !(can & V4L2_CAP_STREAMING)) continue;
        found.push_back(
            {QFileInfo(folder.filePath(name + QStringLiteral("/device"))).canonicalFilePath(),
             toInt(substring(name, 5)),
             {V4l2Panels::textOf(capability.card), path}});
    }
    std::ranges::sort(found, [](const Found& a, const Found& b) {
        return std::tie(a.place, a.node) < std::tie(b.place, b.node);
    });
    std::vector<DeviceInfo> devices;
    for (Found& each : found) devices.push_back(std::move(each.device));
    return devices;
}

V4l2Watch::V4l2Watch(std::function<void()> changed, String folder)
    : changed_(std::move(changed)),
      folder_(std::move(folder)),
      thread_(QStringLiteral("video devices"), [this](Thread& thread) { watch(thread); }) {
    thread_.start();
}

void V4l2Watch::watch(Thread& thread) {
    const int events = inotify_init1(IN_CLOEXEC | IN_NONBLOCK);
    if (events < 0 || inotify_add_watch(events, toByteString(folder_).constData(),
                                        IN_CREATE | IN_DELETE | IN_ATTRIB) < 0)
        writeLog(QStringLiteral("Cameras that are plugged in or out will not be noticed"));
    const StopFd stop(thread.stopToken());
    std::int64_t due = 0;  // when to tell; 0: nothing to tell
    while (!thread.isStopRequested()) {
        pollfd waits[2] = {{stop.fd(), POLLIN, 0}, {events, POLLIN, 0}};
        const std::int64_t left = due ? std::max<std::int64_t>(due - tickMs(), 0) : -1;
        poll(waits, 2, static_cast<int>(left));
        if (thread.isStopRequested()) break;
        alignas(inotify_event) char bytes[4096];
        for (ssize_t size; (size = read(events, bytes, sizeof bytes)) > 0;)
            if (concernsVideo(bytes, size)) due = tickMs() + kSettlingMs;
        if (due && tickMs() >= due) {
            due = 0;
            changed_();
        }
    }
    if (events >= 0) close(events);
}

}  // namespace vardex
