#pragma once

#include <chrono>
#include <utility>

#include "framework/core/types/TimeSpan.h"

namespace Varnis {

class Stopwatch {
public:
    // The time since the last call, or since the start.
    TimeSpan Lap() {
        const auto now = std::chrono::steady_clock::now();
        const auto passed = std::chrono::duration<double, std::milli>(now - std::exchange(start_, now));
        return TimeSpan::FromMilliseconds(passed.count());
    }

private:
    std::chrono::steady_clock::time_point start_ = std::chrono::steady_clock::now();
};

}  // namespace Varnis
