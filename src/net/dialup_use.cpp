#include "net/dialup_use.h"

#include "net/dialup_keeper.h"
#include "net/local_network.h"

namespace vardex {
namespace {

struct Current {
    std::mutex mutex;
    std::shared_ptr<DialupKeeper> keeper;
};
Current& current() {
    static Current current;
    return current;
}

}  // namespace

DialupUse::DialupUse(const String& host, const StopToken& stop, DialupFor purpose) {
    if (LocalNetwork::isInHouse(host)) return;
    {
        const std::lock_guard guard(current().mutex);
        keeper_ = current().keeper;
    }
    if (keeper_) keeper_->acquire(stop, purpose);
}

DialupUse::~DialupUse() {
    if (keeper_) keeper_->release();
}

void DialupUse::dialWith(std::shared_ptr<DialupKeeper> keeper) {
    const std::lock_guard guard(current().mutex);
    current().keeper = std::move(keeper);
}

}  // namespace vardex
