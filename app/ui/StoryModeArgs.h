#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "app/core/IArgs.h"

namespace Quen {

// The result of a game of the story.
struct StoryModeArgs final : IArgs {
    std::int32_t PointId = 0;
    std::int32_t MapId = 0;
    bool IsWin = false;                       // whether the level is cleared
    std::vector<std::int32_t> CompeteCondId;  // the conditions that the player has met
    std::string WhyLost;                      // text for the player; only set after a defeat
    bool StoodStill = false;                  // the player never moved; a defeat then brings no reward
};

}  // namespace Quen
