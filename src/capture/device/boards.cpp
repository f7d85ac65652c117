#include "capture/device/boards.h"

#include "capture/device/device_list.h"
#include "runtime/bounded_call.h"

namespace vardex {

namespace {

constexpr std::chrono::seconds kProbeLimit{10};

}  // namespace

Boards::Boards(std::shared_ptr<CaptureBackend> backend)
    : backend_(std::move(backend)),
      thread_(u"boards"_s, [this](Thread& thread) { scanDevices(thread.stopToken()); }) {}

void Boards::scanDevices(const StopToken& stop) {
    {
        const std::lock_guard guard(mutex_);
        boards_.clear();
    }
    const auto devices = boundedCall(kProbeLimit, stop, [backend = backend_] {
        return DeviceList(backend->devices(DeviceKind::VideoInput));
    });
    if (!devices) return;
    for (const String& name : devices->names()) {
        const std::string id = devices->findByName(name)->id;
        const int inputs = boundedCall(kProbeLimit, stop, [backend = backend_, id] {
                               const auto controls = backend->controls(id);
                               return controls ? static_cast<int>(controls->inputs().size()) : 0;
                           }).value_or(0);
        if (stop.stop_requested()) return;
        if (inputs < 2) continue;
        const std::lock_guard guard(mutex_);
        boards_.emplace_back(name, inputs);
    }
}

StringList Boards::deviceNames(Search search) {
    if (search == Search::WaitForEnd) thread_.waitEnd(Milliseconds(9999));
    const std::lock_guard guard(mutex_);
    StringList names;
    for (const auto& [name, inputs] : boards_) names.append(name);
    return names;
}

int Boards::inputCount(const String& deviceName) const {
    const std::lock_guard guard(mutex_);
    for (const auto& [name, inputs] : boards_)
        if (equalNoCase(name, deviceName)) return inputs;
    return 0;
}

std::shared_ptr<Board> Boards::acquireBoard(const String& deviceName) {
    if (deviceName.isEmpty()) return nullptr;
    const std::lock_guard guard(mutex_);
    std::weak_ptr<Board>& shared = openBoards_[deviceName];
    std::shared_ptr<Board> board = shared.lock();
    if (!board) shared = board = std::make_shared<Board>(backend_, deviceName);
    return board;
}

}  // namespace vardex
