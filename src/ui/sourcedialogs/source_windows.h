#pragma once

#include <vector>

#include "settings/processor_settings.h"
#include "settings/source_settings.h"

class QWidget;

/// The windows of this folder that others open. Each waits until its window has closed. Only OK
/// changes what it was given, which need not stand in the settings yet; true: it did.
namespace vardex {

class AppContext;
class ZoneSettings;

/// Whether the user may choose what type of source it is.
enum class SourceType { Fixed, Free };
/// A source; its processors and its schedule stay as they are.
bool editSource(AppContext& context, SourceSettings& source, SourceType type, QWidget* owner);
/// The device behind a source that runs.
bool editDevice(AppContext& context, SourceSettings& source, QWidget* owner);
/// Only its TV tuner, where every change acts at once.
bool editTuner(AppContext& context, SourceSettings& source, QWidget* owner);

/// Its schedule.
bool editSchedule(AppContext& context, const SourceSettings& source, QWidget* owner);

struct ChosenSource {
    enum class Answer { Chosen, Cancelled, None };
    Answer answer = Answer::None;  ///< None: there was nothing to choose from
    SourceSettings source{};
};
/// Lets the user pick one of several sources; asks nobody when there is only one.
ChosenSource chooseSource(AppContext& context, const std::vector<SourceSettings>& candidates,
                          QWidget* owner);

/// The zones of a source's motion detector, with their destinations.
bool editMotionDetector(AppContext& context, const SourceSettings& source,
                        ProcessorSettings detector, QWidget* owner);
/// Which parts of one zone count.
bool editZoneMask(AppContext& context, const SourceSettings& source, ZoneSettings zone,
                  QWidget* owner);

}  // namespace vardex
