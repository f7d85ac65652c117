#pragma once

#include <memory>

#include "capture/source_context.h"
#include "settings/source_settings.h"

namespace vardex {

class VideoSource;

/// The kinds of sources: one line for each in the table of source_factory.cpp, and nothing else to
/// touch for a new one.
namespace SourceFactory {

/// A source with the element as its settings, not started yet; null when no kind matches.
std::shared_ptr<VideoSource> create(const SettingsNode& element, const SourceContext& context);

/// Whether a source with these settings captures what the element asks for.
bool isSameDevice(const SourceSettings& settings, const SourceSettings& element);

}  // namespace SourceFactory

}  // namespace vardex
