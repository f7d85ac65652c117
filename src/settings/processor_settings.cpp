#include "settings/processor_settings.h"

#include "settings/action_settings.h"

namespace vardex {

std::vector<ActionSettings> ProcessorSettings::actions() const {
    return childrenOf<ActionSettings>(*this);
}

}  // namespace vardex
