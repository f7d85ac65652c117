#include "platform/still_devices.h"

#include <condition_variable>
#include <mutex>

#include "platform/linux/helper_jobs.h"
#include "runtime/log.h"

namespace vardex {

namespace {

/// Drivers look for devices in the whole network, and a fine scan takes its time.
constexpr Milliseconds kLongestSearch{60'000}, kLongestScan{15 * 60'000};

/// Asks another process: drivers of scanners change how a process takes signals, and may crash.
/// They serve one at a time.
class RemoteScanners : public StillDevices {
public:
    StringList names() override {
        const HelperMessage answer = ask({}, kLongestSearch, {});
        return toString(answer.bytes).split(u'\n', Qt::SkipEmptyParts);
    }

    QImage takePicture(const String& name, const StopToken& stop) override {
        if (name.isEmpty()) return {};
        const HelperMessage answer = ask(toByteString(name), kLongestScan, stop);
        if (!answer.bytes.isEmpty())
            logDebug(u"Device \"%1\" does not open: %2"_s.arg(name, toString(answer.bytes)));
        return answer.picture;
    }

private:
    HelperMessage ask(const ByteString& question, Milliseconds limit, const StopToken& stop) {
        std::unique_lock guard(mutex_);
        if (!free_.wait(guard, stop, [this] { return !isTaken_; })) return {};
        isTaken_ = true;
        guard.unlock();
        std::optional<HelperMessage> answer =
            HelperProcess(HelperJobs::scanner).ask(question, limit, stop);
        guard.lock();
        isTaken_ = false;
        free_.notify_one();
        return std::move(answer).value_or(HelperMessage());
    }

    std::mutex mutex_;
    std::condition_variable_any free_;
    bool isTaken_ = false;
};

}  // namespace

std::unique_ptr<StillDevices> makeStillDevices() { return std::make_unique<RemoteScanners>(); }

}  // namespace vardex
