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
        if (std::exchange(isLogged_, false)) writeLog(u"\"%1\" works again"_s.arg(name));
        forget();
        return LossList::all().end({source, destination});  // it may have failed in an earlier run
    }
    const Loss loss{source, destination, Loss::Kind::Sending, result.text, result.isForLater};
    const bool isNews = LossList::all().add(loss);
    if (isNews && !loss_) {
        writeLog(u"\"%1\" is not working: %2"_s.arg(name, result.text));
        isLogged_ = true;
    }
    loss_ = loss;
}

void SendingWatch::lose(const String& source, const String& destination, const Text& reason) {
    using Outcome = SendResult::Outcome;
    report({Outcome::Unreachable, loss_ ? loss_->reason : reason}, source, destination);
}

void SendingWatch::forget() {
    if (const auto loss = std::exchange(loss_, std::nullopt)) LossList::all().end(*loss);
}

}  // namespace vardex
