#include "capture/device/recording_control.h"

#include <algorithm>

#include "archive/recording_file.h"

namespace vardex {

namespace {

bool isAskedFor(const std::vector<ProcessorRequest>& requests, std::uint32_t processorId) {
    const auto found = std::ranges::find(requests, processorId, &ProcessorRequest::processorId);
    return found != requests.end() && processorId != 0 && found->periodMs != 0 && found->fired;
}

}  // namespace

RecordingControl::Order RecordingControl::step(const RecordingTarget& target,
                                               const std::vector<ProcessorRequest>& requests,
                                               const Situation& situation, std::int64_t now) {
    const bool isOver = now - fileStart_ >= situation.fileLengthMs ||
                        abs(situation.clockLead - clockLead_) > kMostWrong;
    if (!situation.isRecording || isOver) clockLead_ = situation.clockLead;
    if (!target.isSet()) {
        quietSince_.reset();
        return situation.isRecording ? Order::Stop : Order::Nothing;
    }
    if (situation.isRecording && isOver) return Order::Split;

    bool wanted = true;
    if (target.onMotion) {
        if (now - changed_ <= kGraceMs) return Order::Nothing;
        wanted = isAskedFor(requests, target.processorId);
        if (wanted) {
            quietSince_.reset();
        } else if (situation.isRecording) {
            if (!quietSince_) quietSince_ = now;
            if (now - *quietSince_ < kQuietMs) return Order::Nothing;
            quietSince_.reset();
            return Order::Stop;
        }
    }
    const bool mayTry = !failed_ || now - *failed_ >= RecordingFile::kRetryMs;
    return wanted && !situation.isRecording && mayTry ? Order::Start : Order::Nothing;
}

void RecordingControl::begin(std::int64_t now) {
    *this = RecordingControl();
    changed_ = now;
}

void RecordingControl::fileStarted(std::int64_t now) {
    changed_ = fileStart_ = now;
    failed_.reset();
}

void RecordingControl::fileStopped(std::int64_t now) {
    changed_ = now;
    quietSince_.reset();
}

void RecordingControl::fileFailed(std::int64_t now) { failed_ = now; }

void RecordingControl::fileBroke() { failed_ = fileStart_; }

}  // namespace vardex
