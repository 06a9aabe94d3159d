#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "app/core/IArgs.h"

namespace Quen {

// With what a game of the story ended.
struct StoryModeArgs final : IArgs {
    std::int32_t PointId = 0;
    std::int32_t MapId = 0;
    bool IsWin = false;                       // whether the point is cleared
    std::vector<std::int32_t> CompeteCondId;  // the conditions that were met
    std::string WhyLost;                      // for the player, when he has not won
    bool StoodStill = false;                  // then a lost game brings nothing
};

}  // namespace Quen
