#pragma once

#include <mutex>

#include "platform/capture_backend.h"
#include "runtime/bounded_call.h"

namespace vardex {

/// What is asked of a device. Another request means opening it anew.
struct DeviceRequest {
    String name;             ///< as DeviceList makes it
    int formatIndex = -1;    ///< in VideoFormats' order; outside: as the driver likes it
    String microphone{};     ///< for the device's recordings; empty: no sound
    bool playSound = false;  ///< also live
    bool operator==(const DeviceRequest&) const = default;
};

/// A device that is opened and closed by its name, without ever waiting long for its driver. For
/// one thread, but for controls().
class CaptureDevice {
public:
    explicit CaptureDevice(std::shared_ptr<CaptureBackend> backend)
        : backend_(std::move(backend)) {}
    ~CaptureDevice() { close(); }

    /// `prepare` sets the device up before its first picture; it may outlive this call.
    using Prepare = std::function<void(DeviceControls&)>;
    Failure open(const DeviceRequest& request, const Prepare& prepare, const StopToken& stop);
    /// False when the driver hangs; the device is then left to itself.
    bool close();

    /// Null while the device is closed.
    Pipeline* pipeline() const { return pipeline_.get(); }
    /// On any thread; null while the device is closed.
    std::shared_ptr<DeviceControls> controls() const;

    /// Whether the system has a device of that name now.
    static bool isListed(const std::shared_ptr<CaptureBackend>& backend, const String& name,
                         const StopToken& stop);

private:
    struct Opened {
        Failure failure = Failure::None;
        std::shared_ptr<DeviceControls> controls{};
        std::unique_ptr<Pipeline> pipeline{};
    };
    static Opened openNow(CaptureBackend& backend, const DeviceRequest& request,
                          const Prepare& prepare);
    void setControls(std::shared_ptr<DeviceControls> controls);

    std::shared_ptr<CaptureBackend> backend_;
    /// One at a time, so that a driver that hangs costs one thread and no more.
    BoundedCall<Opened> opening_;
    DeviceRequest openingRequest_;
    std::unique_ptr<Pipeline> pipeline_;
    mutable std::mutex mutex_;
    std::shared_ptr<DeviceControls> controls_;
};

}  // namespace vardex
