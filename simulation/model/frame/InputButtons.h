#pragma once

#include "simulation/model/Enumerations.schema.h"

namespace Simulation {

// True when all bits of `flag` are set, so always for a flag without bits.
constexpr bool IsFlagSet(InputButtons self, InputButtons flag) noexcept {
    return (self & flag) == flag;
}
constexpr InputButtons SetFlag(InputButtons self, InputButtons flag) noexcept {
    return self | flag;
}
constexpr InputButtons ClearFlag(InputButtons self, InputButtons flag) noexcept {
    return self & static_cast<InputButtons>(~static_cast<std::int32_t>(flag));
}

}  // namespace Simulation
