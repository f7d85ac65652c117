#pragma once

#include <functional>
#include <optional>
#include <vector>

#include "runtime/text.h"

class QObject;

namespace vardex {

class AppContext;

/// One thing that a source can be taken from, as its settings hold it.
struct SourceChoice {
    String address;                ///< the name of a device, a model, a plug-in's source
    String urls = {};              ///< of a network camera
    std::optional<int> rate = {};  ///< the choice of CaptureRates that suits it, if that is known

    bool operator==(const SourceChoice&) const = default;
};
using SourceChoices = std::vector<SourceChoice>;

/// Looks behind for what sources of that kind (see SourceKinds) can be taken from. `show` gets it
/// on the GUI thread, unless the owner is gone by then. Kinds without a list have no choices.
void findSourceChoices(AppContext& context, const String& kind, QObject* owner,
                       std::function<void(const SourceChoices&)> show);

/// What the search for network cameras has found so far.
SourceChoices foundCameras(AppContext& context);

/// The addresses of all of them, one a line, for a source that goes round them.
String allUrls(const SourceChoices& choices);

}  // namespace vardex
