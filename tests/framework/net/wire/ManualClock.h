#pragma once

#include <atomic>
#include <cstdint>

#include "framework/core/util/Clock.h"

namespace Varnis {

// The tick clock as long as it lives. It stands still, so that no test waits.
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
