#include "archive/recording_report.h"

#include "runtime/events.h"
#include "runtime/log.h"

namespace vardex {

void RecordingReport::add(EventQueue* events, const String& sourceName, const String& failure) {
    const bool works = failure.isEmpty(), news = works_ != works;
    works_ = works;
    if (news && !works) writeLog(u"\"%1\" is not recorded: %2"_s.arg(sourceName, failure));
    // A failure is told again and again, since a preview that is built anew has forgotten it.
    if (events && (news || !works))
        events->push(QueuedEvent(works ? Events::diskOk : Events::diskFull, sourceName));
}

}  // namespace vardex
