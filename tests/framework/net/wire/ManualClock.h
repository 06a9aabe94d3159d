#pragma once

#include <atomic>
#include <cstdint>

#include "framework/core/util/Clock.h"

namespace Varnis {

// Replaces the tick clock while it lives. Time only passes by Advance, so no test has to wait.
class ManualClock {
public:
    ManualClock() {
        now_ = CUtils::TickTimeMS();
        CUtils::SetTickClock([]() -> std::int64_t { return now_; });
    }
    ~ManualClock() { CUtils::SetTickClock(nullptr); }
    ManualClock(const ManualClock&) = delete;
    ManualClock& operator=(const ManualClock&) = delete;

    void Advance(std::int32_t milliseconds) { now_ += milliseconds; }

private:
    static inline std::atomic<std::int64_t> now_{0};
};

}  // namespace Varnis
