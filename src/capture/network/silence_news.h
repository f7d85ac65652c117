#pragma once

#include <map>
#include <optional>

#include "runtime/text.h"

namespace vardex {

/// What the log says of cameras that fall silent. One that comes and goes is told of once: it would
/// push everything else out of the log.
class SilenceNews {
public:
    enum class News { None, Silent, Back };

    /// After each picture, and each time that there was none.
    News note(const String& camera, bool answers, std::int64_t now) {
        constexpr std::int64_t kSteadyMs = 60'000;
        const auto known = silent_.find(camera);
        if (!answers) {
            silent_[camera].reset();
            return known == silent_.end() ? News::Silent : News::None;
        }
        if (known == silent_.end()) return News::None;
        if (!known->second) known->second = now;
        if (now - *known->second < kSteadyMs) return News::None;
        silent_.erase(known);
        return News::Back;
    }

private:
    /// Those that the log calls silent, and since when they answer again.
    std::map<String, std::optional<std::int64_t>> silent_;
};

}  // namespace vardex
