#pragma once

#include <algorithm>
#include <cstdint>
#include <limits>

#include "base/geometry/numbers/Numbers.h"

// Times of skills and buffs, which pass step by step. All are milliseconds.
namespace Orbel::Data::Helper {

// How much of a skill passes in a step: it cools down as fast as its unit casts, and plays as fast as it
// acts.
constexpr std::int32_t PassedMS(std::int32_t intervalMS, float rate) noexcept {
    return Varnis::TruncateTo<std::int32_t>(rate * static_cast<float>(intervalMS));
}

// The time after an interval. What goes on for weeks stops at the largest number.
constexpr std::int32_t TimeAfter(std::int32_t timeMS, std::int32_t intervalMS) noexcept {
    constexpr std::int64_t end = std::numeric_limits<std::int32_t>::max();
    return static_cast<std::int32_t>(std::min(std::int64_t{timeMS} + intervalMS, end));
}

}  // namespace Orbel::Data::Helper
