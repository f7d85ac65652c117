#pragma once

#include "actions/action.h"

namespace vardex {

/// Runs a program for a frame, at most once a second, and waits until it has ended; or opens a
/// document.
class RunProgramAction : public Action {
public:
    using Action::Action;

protected:
    void execute(const VideoFrame& frame, const PreparedPicture& picture) override;

private:
    /// What a placeholder of the command stands for; null for any other text.
    String valueOf(const String& placeholder, const VideoFrame& frame) const;

    std::optional<std::int64_t> lastStart_;
};

}  // namespace vardex
