#include "webserver/browser_streams.h"

namespace vardex {

std::shared_ptr<void> BrowserStreams::enter(const ByteString& browser) {
    if (!browser.isEmpty()) {
        const std::lock_guard guard(counts_->mutex);
        int& count = counts_->byBrowser[browser];
        if (count >= kMost) return nullptr;
        ++count;
    }
    return {counts_.get(), [counts = counts_, browser](void*) {
                const std::lock_guard guard(counts->mutex);
                const auto found = counts->byBrowser.find(browser);
                if (found != counts->byBrowser.end() && --found->second == 0)
                    counts->byBrowser.erase(found);
            }};
}

}  // namespace vardex
