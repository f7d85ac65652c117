#pragma once

#include <optional>

#include "settings/source_settings.h"

/// How often a source takes a picture. People choose it from a list (texts/capture_rates.h); the
/// settings hold the place of their choice and, for the source itself, the interval in
/// milliseconds.
namespace vardex::CaptureRates {

inline constexpr int standard = 4;           ///< every second
inline constexpr int boardStandardMs = 150;  ///< a board's inputs have milliseconds instead

/// Milliseconds; 50 for what is no choice.
std::uint32_t interval(int choice);
std::optional<int> choiceFor(std::uint32_t intervalMs);
/// For the rate that the table of camera models gives.
int choiceForModel(int rate);

/// What the user has chosen, or what fits the interval that automatic setup has stored.
std::optional<int> choiceOf(const SourceSettings& source);
/// The interval of a source of that kind. Those that deliver by themselves have their own.
std::uint32_t intervalOf(const String& kind, int choice);

}  // namespace vardex::CaptureRates
