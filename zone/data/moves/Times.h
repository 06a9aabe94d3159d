#pragma once

#include <algorithm>
#include <cstdint>
#include <limits>

#include "base/geometry/numbers/Numbers.h"

// How the times of skills and buffs pass. All are in milliseconds.
namespace Orbel::Data::Helper {

// The time that passes for a skill in a step of `intervalMS`. `rate` is the casting speed of its unit for a
// cooldown, and the acting speed for an action; 1 is the normal one.
constexpr std::int32_t PassedMS(std::int32_t intervalMS, float rate) noexcept {
    return Varnis::TruncateTo<std::int32_t>(rate * static_cast<float>(intervalMS));
}

// The sum of both times, at most the largest number.
constexpr std::int32_t TimeAfter(std::int32_t timeMS, std::int32_t intervalMS) noexcept {
    constexpr std::int64_t end = std::numeric_limits<std::int32_t>::max();
    return static_cast<std::int32_t>(std::min(std::int64_t{timeMS} + intervalMS, end));
}

}  // namespace Orbel::Data::Helper
