#pragma once

#include "app/updates/update_result.h"
#include "app/updates/update_state.h"

namespace vardex {

/// What is offered, from when, how large, and who installs it when this program may not. Whatever
/// the server wrote is cut to a length that can be read.
String updateNotice(const UpdateState& state, bool canInstall);
/// How it has ended; empty when nothing need be said.
String resultMessage(const UpdateResult& result, const UpdateState& state);

}  // namespace vardex
