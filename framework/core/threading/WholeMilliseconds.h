#pragma once

#include <chrono>
#include <cstdint>
#include <ratio>

#include "base/geometry/numbers/Numbers.h"
#include "framework/core/types/TimeSpan.h"

namespace Varnis::Threading {

// How executors and their timers count time spans: cut to whole milliseconds of 32 bits.
inline std::chrono::duration<std::int32_t, std::milli> WholeMilliseconds(TimeSpan time) {
    return std::chrono::duration<std::int32_t, std::milli>(
        TruncateTo<std::int32_t>(time.TotalMilliseconds()));
}

}  // namespace Varnis::Threading
