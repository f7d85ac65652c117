#pragma once

#include <cstdint>
#include <functional>
#include <memory>

namespace vardex {

/// What one destination writes, for a disk that may hang or be away for a moment, as one on the
/// network does: it is done in its order on a thread of its own, and waits in memory meanwhile.
class PatientDisk {
public:
    PatientDisk();
    PatientDisk(const PatientDisk&) = delete;

    /// Answers false as long as the disk is away: then it is called again, for half a minute. It
    /// must hold everything that it uses, for it may outlive this object.
    using Work = std::function<bool()>;
    enum class Outcome {
        Done,
        Waits,    ///< the disk takes longer than usual: it will be done later
        Refused,  ///< for too long, or too much waits already
    };
    /// `bytes` is what the work holds in memory; with nothing it is never refused.
    Outcome run(Work work, std::int64_t bytes);
    /// Waits until all is done, but not for a disk that hangs.
    void finish();

private:
    struct State;
    const std::shared_ptr<State> state_;
};

}  // namespace vardex
