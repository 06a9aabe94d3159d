#pragma once

#include <cstdint>

namespace Varnis::CUtils {

inline constexpr std::int32_t BYTES_1K = 1 << 10;
inline constexpr std::int32_t BYTES_1M = 1 << 20;
inline constexpr std::int32_t BYTES_1G = 1 << 30;
inline constexpr std::int64_t BYTES_1T = std::int64_t{1} << 40;

// Whole milliseconds since the first call, which returns 0. Never goes backwards and does not follow the wall
// clock. All intervals, expiries and time-outs use it.
std::int64_t TickTimeMS();

// Makes TickTimeMS read another clock, for tests that cannot wait; null restores the machine's.
void SetTickClock(std::int64_t (*clock)());

// The local wall clock in milliseconds since 0001-01-01 00:00. Not the Unix time.
std::int64_t CurrentTimeMS();

}  // namespace Varnis::CUtils
