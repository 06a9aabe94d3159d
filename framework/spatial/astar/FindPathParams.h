#pragma once

#include <functional>

#include "framework/spatial/astar/IMapNode.h"

namespace Varnis::Astar {

// Options of one search.
struct FindPathParams {
    // A search ends after so many steps and two more.
    int StepLimit = 10000;
    // When set, it has to allow each step to `next` as well.
    std::function<bool(const IMapNode& next, const IMapNode& current)> TestCross;
};

}  // namespace Varnis::Astar
