#include "actions/alarm_action.h"

namespace vardex {

void AlarmAction::report(const String& source, const String& failure) {
    using Outcome = SendResult::Outcome;
    const SendResult result{failure.isEmpty() ? Outcome::Sent : Outcome::Refused, failure};
    tellOfSending(watch_.add(result, tickMs()), source + u": "_s + settings().name(), result,
                  context().events);
}

}  // namespace vardex
