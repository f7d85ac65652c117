#pragma once

#include "settings/action_settings.h"
#include "settings/processor_settings.h"
#include "settings/source_settings.h"

class QWidget;

/// The windows of this folder that others open. Each waits until it has closed.
namespace vardex {

class AppContext;

/// Name, type, details and interval, as lists show them.
StringList destinationCells(const ActionSettings& action);

/// The destinations of a processor, one of the source's own or one that is made for a zone. The
/// first one is made at once, without the list. Only OK changes the processor; true: it did.
bool editDestinations(AppContext& context, ProcessorSettings processor,
                      const SourceSettings& source, QWidget* owner);

/// One of them, by its id.
bool editDestination(AppContext& context, ProcessorSettings processor, std::uint32_t id,
                     const SourceSettings& source, QWidget* owner);

/// A destination that belongs to no processor yet: asks what its kind needs the user for. What has
/// become of it; empty: cancelled.
ActionSettings completeDestination(AppContext& context, const ActionSettings& detached,
                                   QWidget* owner);

/// Sends an SMS at once.
void sendSms(AppContext& context, QWidget* owner);

}  // namespace vardex
