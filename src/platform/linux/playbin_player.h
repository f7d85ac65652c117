#pragma once

#include "platform/media_player.h"

namespace vardex {

/// Plays in this process: a damaged file may end it.
std::unique_ptr<MediaPlayer> makePlaybinPlayer(MediaOutput output);

}  // namespace vardex
