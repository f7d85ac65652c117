#include "destinations/program_destination.h"

#include <cerrno>

#include "destinations/command_text.h"
#include "platform/processes.h"
#include "runtime/log.h"
#include "runtime/paths.h"
#include "runtime/placeholders.h"
#include "texts/sending_texts.h"
#include "texts/startup_texts.h"

namespace vardex {

namespace {

constexpr std::int64_t kPauseMs = 1000;
constexpr Milliseconds kDiskWakesUp{10'000};
constexpr Name kPicture{u"picture"};

String motionText(const AddressedFrame& frame) {
    using Kind = MotionEvent::Kind;
    const MotionEvent& event = frame.motion;
    if (event.kind == Kind::Started) return u"0"_s;
    if (event.kind == Kind::Continuing) return String::number(frame.tickCount - event.tick);
    return event.kind == Kind::Ended ? u"end"_s : u"none"_s;
}

}  // namespace

bool ProgramDestination::tellsMotionEnd(const AddressedFrame& frame) const {
    return frame.motion.kind == MotionEvent::Kind::Ended &&
           settings().path().contains(u"{motion}"_s);
}

/// The end of a motion comes whenever it comes, and waits for a program that still runs.
bool ProgramDestination::acceptFrame(const AddressedFrame& frame) {
    // A slow camera is not silent before its next picture is due.
    const double between = frame.framesPerSecond > 0 ? 1000 / frame.framesPerSecond : 0;
    silentFrom_ =
        tickMs() + static_cast<std::int64_t>(between) + context().sendTimes.untilEnd.count();
    return tellsMotionEnd(frame) ? isEndDue_ : SendingDestination::acceptFrame(frame);
}

void ProgramDestination::execute(const AddressedFrame& frame, const PreparedPicture& picture) {
    using Kind = MotionEvent::Kind;
    if (picture.isNull()) return;
    starts_.setLength(kPauseMs);
    if (!tellsMotionEnd(frame) && !starts_.take(frame.usualTick())) return;
    isEndDue_ = frame.motion.kind == Kind::Started || frame.motion.kind == Kind::Continuing;
    movesAt_ = frame.sourceName;
    tell(frame);
}

std::optional<Milliseconds> ProgramDestination::idle() {
    if (!isEndDue_ || !wantsMotionEnd()) return std::nullopt;
    if (const Milliseconds left(silentFrom_ - tickMs()); left.count() > 0) return left;
    deactivate();
    return std::nullopt;
}

void ProgramDestination::deactivate() {
    if (isStopRequested()) return;
    AddressedFrame end;
    end.sourceName = movesAt_;
    end.motion.kind = MotionEvent::Kind::Ended;
    if (std::exchange(isEndDue_, false) && tellsMotionEnd(end)) tell(end);
}

void ProgramDestination::tell(const AddressedFrame& frame) {
    const CommandText command = parseCommandText(settings().path());
    if (command.target.isEmpty() || !context().processes) return;
    const std::int64_t runsSince = runsSince_;
    const String shown = frame.sourceName + u": "_s + StartupTexts::shownName(settings().name());
    const Loss stillRuns{frame.sourceName, settings().name(), Loss::Kind::Note,
                         SendingTexts::programStillRuns(shown, command.target)};
    send(frame.sourceName,
         [this, command, stillRuns, values = valuesOf(frame), path = archivedPath(),
          namesPicture = settings().path().contains(u"{picture}"_s)](
             const StopToken& stop) mutable -> std::optional<SendResult> {
             if (namesPicture) values[kPicture] = waitFor(*path, stop);
             runsSince_ = tickMs();
             const bool hasStarted = run(command, values, stop);
             runsSince_ = 0;
             LossList::all().end(stillRuns);
             if (stop.stop_requested()) return std::nullopt;  // it goes on without us
             if (hasStarted) return SendResult{SendResult::Outcome::Sent};
             return SendResult{SendResult::Outcome::Refused,
                               SendingTexts::programMissing(command.target)};
         });
    // Some are meant to stay open.
    if (runsSince != 0 && tickMs() - runsSince > context().sendTimes.usualRun.count() &&
        std::exchange(toldOf_, runsSince) != runsSince) {
        writeLog(stillRuns.reason);
        LossList::all().add(stillRuns);
    }
}

/// Does not wait for a disk that is missing.
String ProgramDestination::waitFor(ArchivedPath& picture, const StopToken& stop) {
    const auto answer = archiveDisk_.ask(ArchivePaths::root(), DiskQuestion::kPatience, stop);
    const bool isMissing = answer == DiskQuestion::Answer::No;
    return picture.wait(isMissing ? Milliseconds(0) : kDiskWakesUp, stop);
}

bool ProgramDestination::run(const CommandText& command, const StringMap& values,
                             const StopToken& stop) const {
    if (!command.isProgram)
        return context().processes->openDocument(fillPlaceholders(command.target, values));
    Command start;
    start.program = command.target;
    start.folder = PathTools::parentFolder(command.target);
    for (const String& argument : command.arguments) {
        const bool isPlaceholder = argument.startsWith(u'{') && argument.endsWith(u'}');
        start.arguments +=
            isPlaceholder ? values.value(argument.mid(1).chopped(1), argument) : argument;
    }
    // A script's exit status does not matter.
    return context().processes->launch(start, Processes::Wait::Yes, stop) || errno == 0;
}

StringMap ProgramDestination::valuesOf(const AddressedFrame& frame) {
    return {{kPicture, {}},
            {u"motion"_s, motionText(frame)},
            {u"time"_s, frame.captureTime.format()},
            {u"source"_s, frame.sourceName.isEmpty() ? u"?"_s : frame.sourceName}};
}

}  // namespace vardex
