#pragma once

#include "app/updates/installed_components.h"
#include "app/updates/offer.h"

namespace vardex {

/// What an offer means for the program that runs.
struct UpdateState {
    /// Of the program; empty when the offer has none.
    String offeredVersion;
    /// The versions of everything in it: tells one offer from the next.
    String marker;
    /// Of its newest component.
    DateTime date;

    /// What is newer than what is installed.
    std::vector<UpdateComponent> components;
    std::int64_t totalBytes = 0;
    /// Names it: the program's new version, else the labels of its groups. Empty: nothing is newer.
    String summary;

    bool isAvailable() const { return !components.empty(); }
    bool hasProgram() const;
};

/// Whoever cannot replace the parts of an installation only wants to know of a new program.
enum class UpdateScope { Everything, ProgramOnly };

/// `language` chooses among the labels.
UpdateState stateOf(const Offer& offer, const InstalledComponents& installed,
                    const String& programVersion, UpdateScope scope, const String& language);

}  // namespace vardex
