#pragma once

#include <cstdint>
#include <vector>

#include "app/core/IArgs.h"

namespace Quen {

// With what a game of the story ended.
struct StoryModeArgs final : IArgs {
    int ShowIndex = 0;                        // the page of the window
    bool IsWin = false;                       // whether the point is cleared
    std::vector<std::int32_t> CompeteCondId;  // the conditions that were met
};

}  // namespace Quen
