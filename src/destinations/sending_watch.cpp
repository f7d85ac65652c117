#include "destinations/sending_watch.h"

#include <utility>

#include "runtime/log.h"

namespace vardex {

void SendingWatch::report(const SendResult& result, const String& source,
                          const String& destination) {
    using Outcome = SendResult::Outcome;
    if (result.outcome == Outcome::Stopped) return;
    const bool isRefused = result.outcome == Outcome::LoginRefused;
    isLoginRefused_ = isLoginRefused_ || isRefused;
    notBefore_ = isRefused || result.outcome == Outcome::LoginLater
                     ? tickMs() + times_.afterRefusedLogin.count()
                     : 0;
    const String name = source.isEmpty() ? destination : source + u": "_s + destination;
    if (result.isSent()) {
        if (loss_) writeLog(u"\"%1\" works again"_s.arg(name));
        forget();
        return LossList::all().end({source, destination});  // it may have failed in an earlier run
    }
    if (!loss_) {
        writeLog(u"\"%1\" is not working: %2"_s.arg(name, result.text));
        failsSince_ = tickMs();
    }
    loss_ = Loss{source, destination, Loss::Kind::Sending, result.text, result.isForLater};
    LossList::all().add(*loss_);
}

void SendingWatch::forget() {
    if (const auto loss = std::exchange(loss_, std::nullopt)) LossList::all().end(*loss);
    failsSince_ = notBefore_ = 0;
    isLoginRefused_ = false;
}

}  // namespace vardex
