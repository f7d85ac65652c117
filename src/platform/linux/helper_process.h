#pragma once

#include <QImage>
#include <functional>
#include <optional>

#include "runtime/name.h"
#include "runtime/thread.h"

/// For work that may crash, hang or change a whole process: files of strangers, and some drivers.
/// It is done by another process of this program, which has neither data folder nor log, and ends
/// when we do, however we end.
namespace vardex {

struct HelperMessage {
    ByteString bytes;
    QImage picture;  ///< travels in shared memory
};

/// For one thread at a time.
class HelperProcess {
public:
    /// The word on its command line says what it does (platform/helper_jobs.h). Nobody waits for it
    /// to start.
    explicit HelperProcess(const Name& job);
    ~HelperProcess();
    HelperProcess(const HelperProcess&) = delete;
    HelperProcess& operator=(const HelperProcess&) = delete;

    /// Nothing when it has died, or when the limit or the stop comes first. Then it is of no more
    /// use.
    std::optional<HelperMessage> ask(const ByteString& question, Milliseconds limit,
                                     const StopToken& stop = {});

private:
    int socket_ = -1;
    int pid_ = -1;
};

/// What the other process does with each question. The stop comes when nobody wants the answer.
using HelperJob = std::function<HelperMessage(const ByteString& question, const StopToken& stop)>;
/// In that process: answers until nobody asks any more.
[[noreturn]] void answerQuestions(const HelperJob& job);

}  // namespace vardex
