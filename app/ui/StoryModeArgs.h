#pragma once

#include <cstdint>
#include <vector>

#include "app/core/IArgs.h"

namespace Quen {

// With what a game of the story ended.
struct StoryModeArgs final : IArgs {
    std::int32_t PointId = 0;
    std::int32_t MapId = 0;
    bool IsWin = false;                       // whether the point is cleared
    std::vector<std::int32_t> CompeteCondId;  // the conditions that were met
};

}  // namespace Quen
