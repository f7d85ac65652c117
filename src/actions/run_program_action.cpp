#include "actions/run_program_action.h"

#include "actions/command_text.h"
#include "platform/processes.h"
#include "runtime/paths.h"

namespace vardex {

namespace {

constexpr std::int64_t kPauseMs = 1000;

String motionText(const MotionEvent& event) {
    if (event.started) return u"0"_s;
    if (event.continuing) {
        const std::int64_t ticks = DateTime::now().ticks() - event.time.ticks();
        return String::number(std::max<std::int64_t>(ticks, 0) * 1000 / DateTime::kTicksPerSecond);
    }
    return event.ended ? u"end"_s : u"none"_s;
}

}  // namespace

void RunProgramAction::execute(const VideoFrame& frame, const PreparedPicture& picture) {
    const CommandText command = parseCommandText(settings().path());
    if (picture.isNull() || command.target.isEmpty() || !context().processes) return;
    if (lastStart_ && tickMs() - *lastStart_ <= kPauseMs) return;
    lastStart_ = tickMs();

    const auto value = [&](const String& placeholder) { return valueOf(placeholder, frame); };
    if (!command.isProgram) {
        context().processes->openDocument(expandPlaceholders(command.target, value));
        return;
    }
    Command start;
    start.program = command.target;
    start.folder = PathTools::parentFolder(command.target);
    for (const String& argument : command.arguments) {
        const String filled = value(argument);
        start.arguments += filled.isNull() ? argument : filled;
    }
    context().processes->launch(start, Processes::Wait::Yes, stopToken());
}

String RunProgramAction::valueOf(const String& placeholder, const VideoFrame& frame) const {
    if (placeholder == u"{picture}"_s)
        return lastArchiveResult().isNull() ? u""_s : lastArchiveResult();
    if (placeholder == u"{motion}"_s) return motionText(motionEvent(frame));
    if (placeholder == u"{time}"_s) return frame.captureTime.format();
    if (placeholder == u"{source}"_s) return frame.sourceName.isEmpty() ? u"?"_s : frame.sourceName;
    return {};
}

}  // namespace vardex
