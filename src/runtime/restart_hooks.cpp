#include "runtime/restart_hooks.h"

#include <QCoreApplication>
#include <algorithm>
#include <utility>
#include <vector>

namespace vardex {

namespace {
using Hook = std::pair<const void*, std::function<void()>>;
std::vector<Hook> hooks;
}  // namespace

void RestartHooks::add(const void* owner, std::function<void()> hook) {
    const bool known = std::any_of(hooks.begin(), hooks.end(),
                                   [owner](const Hook& h) { return h.first == owner; });
    if (!known) hooks.emplace_back(owner, std::move(hook));
}

void RestartHooks::remove(const void* owner) {
    std::erase_if(hooks, [owner](const Hook& hook) { return hook.first == owner; });
}

void RestartHooks::callAll() {
    const std::vector<Hook> current = hooks;
    for (auto it = current.rbegin(); it != current.rend(); ++it) it->second();
}

void RestartHooks::restart() { QCoreApplication::exit(kExitCode); }

}  // namespace vardex
