#include "ui/mainwindow/command_menu.h"

#include "app/activity.h"
#include "texts/commands.h"

namespace vardex {

StringList gridMenu(const SourceSettings& source, const MenuFacts& facts) {
    const bool isSource = !source.isEmpty(), isOn = source.isOn();
    const bool isRecordedByHand = source.recordingSwitch().on;
    const std::pair<Name, bool> items[] = {
        {Commands::sourceOff, isOn},
        {Commands::sourceOn, isSource && !isOn},
        {Commands::recordStart,
         isOn && !isRecordedByHand && !Activity::recordsVideo(facts.running)},
        {Commands::recordStop, isOn && isRecordedByHand},
        {Commands::separator, true},
        {Commands::pictureSave, isSource && facts.hasPicture},
        {Commands::pictureSaveAs, isSource && facts.hasPicture},
        {Commands::separator, true},
        {Commands::sourceSchedule, isOn},
        {Commands::sourceSettings, isSource},
        {Commands::sourceDevice, isOn && source.kind() == SourceKinds::device},
        {Commands::sourceTuner, isSource && facts.hasTuner},
        {Commands::separator, true},
        {Commands::allOn, facts.anySourceOff},
        {Commands::resume30s, facts.anySourceOff},
        {Commands::resume5min, facts.anySourceOff},
        {Commands::separator, true},
        {Commands::sms, true},
        {Commands::wizard, true},
        {Commands::puzzle, !facts.puzzleOpen},
        {Commands::separator, true},
        // Takes effect immediately, so it is not next to frequently used commands.
        {Commands::allOff, facts.anySourceOn},
    };
    StringList commands;
    for (const auto& [command, isShown] : items)
        if (isShown) commands += command;
    return commands;
}

}  // namespace vardex
