#pragma once

#include <map>
#include <memory>
#include <mutex>

#include "runtime/text.h"

namespace vardex {

/// Counts the live pictures that each browser watches. Browsers open six connections to a server at
/// most, for all of their pages together: one that used them all for streams would lock itself out.
class BrowserStreams {
public:
    static constexpr int kMost = 4;

    /// Counts as long as the answer lives; null when the browser watches enough already. An unnamed
    /// browser always may.
    std::shared_ptr<void> enter(const ByteString& browser);

private:
    struct Counts {
        std::mutex mutex;
        std::map<ByteString, int> byBrowser;
    };
    const std::shared_ptr<Counts> counts_ = std::make_shared<Counts>();
};

}  // namespace vardex
