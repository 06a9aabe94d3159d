#pragma once

#include <functional>

#include "framework/spatial/astar/IMapNode.h"

namespace Varnis::Astar {

// Options of one search.
struct FindPathParams {
    // A search ends after StepLimit + 2 steps.
    int StepLimit = 10000;
    // If set, a step to `next` is only possible if this returns true as well.
    std::function<bool(const IMapNode& next, const IMapNode& current)> TestCross;
};

}  // namespace Varnis::Astar
