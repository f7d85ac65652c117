#pragma once

#include "settings/processor_settings.h"

namespace vardex {

/// The start wizard's e-mails and SMS say that something moved. Makes those that come only if
/// nothing moves say so, and the other way round if they no longer do. Words that people have
/// written stay as they are.
void exchangeAlarmWords(const ProcessorSettings& detector);

}  // namespace vardex
