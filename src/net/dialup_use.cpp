#include "net/dialup_use.h"

#include <algorithm>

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

bool isInHouse(const String& host) {
    if (host.isEmpty()) return false;
    const bool isName = std::ranges::any_of(host, [](QChar c) { return c.isLetter(); });
    if (!isName) return !LocalNetwork::isPublic(host);
    return !host.contains(u'.') || host.endsWith(u".local"_s, Qt::CaseInsensitive);
}

}  // namespace

DialupUse::DialupUse(const String& host, const StopToken& stop) {
    if (isInHouse(host)) return;
    {
        const std::lock_guard guard(current().mutex);
        keeper_ = current().keeper;
    }
    if (keeper_) keeper_->acquire(stop);
}

DialupUse::~DialupUse() {
    if (keeper_) keeper_->release();
}

void DialupUse::dialWith(std::shared_ptr<DialupKeeper> keeper) {
    const std::lock_guard guard(current().mutex);
    current().keeper = std::move(keeper);
}

}  // namespace vardex
