#include "runtime/live_objects.h"

namespace vardex {

void stopAndRelease(std::vector<std::shared_ptr<LiveObject>> objects, Milliseconds limit) {
    for (const auto& object : objects) object->requestStop();
    const std::int64_t end = tickMs() + limit.count();
    for (auto& object : objects) {
        if (object->waitEnd(timeUntil(end))) continue;
        Background::run([object = std::move(object)](const StopToken&) mutable {
            while (!object->waitEnd(std::chrono::seconds(1))) {
            }
            object.reset();
        });
    }
}

}  // namespace vardex
