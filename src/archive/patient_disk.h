#pragma once

#include <cstdint>
#include <functional>
#include <memory>

namespace vardex {

/// What one destination writes, for a disk that may hang or be away for some minutes, as one on the
/// network does: it is done in its order on a thread of its own, and waits in memory meanwhile.
/// Copies are the same.
class PatientDisk {
public:
    PatientDisk();

    /// Answers false as long as the disk is away: then it is called again. It must hold everything
    /// that it uses, for it may outlive this object.
    using Work = std::function<bool()>;
    enum class Outcome {
        Done,
        Waits,    ///< the disk takes longer than usual: it will be done later
        Refused,  ///< for too long, or too much waits already
    };
    /// `bytes` is what the work holds in memory; with nothing it is never refused.
    Outcome run(Work work, std::int64_t bytes) const;
    /// Waits until all is done, but not for a disk that hangs.
    void finish() const;
    /// It has been away for some seconds: people should know.
    bool isAway() const;

private:
    struct State;
    std::shared_ptr<State> state_;
};

}  // namespace vardex
