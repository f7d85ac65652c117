#include "destinations/sending_watch.h"

#include <utility>

#include "runtime/log.h"

namespace vardex {

void SendingWatch::report(const SendResult& result, const String& source,
                          const String& destination) {
    using Outcome = SendResult::Outcome;
    if (result.outcome == Outcome::Stopped) return;
    const String name = source.isEmpty() ? destination : source + u": "_s + destination;
    if (result.isSent()) {
        if (loss_) writeLog(u"\"%1\" works again"_s.arg(name));
        forget();
        return LossList::all().end({source, destination});  // it may have failed in an earlier run
    }
    if (!loss_) writeLog(u"\"%1\" is not working: %2"_s.arg(name, result.text));
    loss_ = Loss{source, destination, Loss::Kind::Sending, result.text, result.isForLater};
    LossList::all().add(*loss_);
}

void SendingWatch::lose(const String& source, const String& destination, const Text& reason) {
    Loss loss{source, destination, Loss::Kind::Sending, loss_ ? loss_->reason : reason};
    if (LossList::all().add(loss) && !loss_)
        writeLog(u"\"%1: %2\" has lost something: %3"_s.arg(source, destination, loss.reason));
    if (loss_) loss_ = std::move(loss);
}

void SendingWatch::forget() {
    if (const auto loss = std::exchange(loss_, std::nullopt)) LossList::all().end(*loss);
}

}  // namespace vardex
