#pragma once

#include <cstdint>

namespace Simulation {

// A set of collision layers, a bit for each index in the simulation configuration.
struct LayerMask {
    std::int32_t Bits = 0;

    friend constexpr bool operator==(LayerMask, LayerMask) noexcept = default;
};

}  // namespace Simulation
