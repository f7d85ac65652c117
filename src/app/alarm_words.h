#pragma once

#include "settings/processor_settings.h"

namespace vardex {

/// The start wizard's e-mails and SMS say that something moved. Where the user's changes to the
/// zones mean that they now come only if nothing moves, makes them say so, and the other way round.
/// Words that people have written stay as they are.
void exchangeAlarmWords(const ProcessorSettings& before, const ProcessorSettings& after);

}  // namespace vardex
