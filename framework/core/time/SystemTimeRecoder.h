#pragma once

#include <cstdint>

#include "framework/core/util/Clock.h"

namespace Varnis {

// Measures the time between its updates on the tick clock.
class SystemTimeRecoder {
public:
    // The milliseconds since the last update, reset or construction.
    std::int32_t Update() {
        const std::int64_t now = CUtils::TickTimeMS();
        currentIntervalMS_ = static_cast<std::int32_t>(now - lastUpdateTimeMS_);
        lastUpdateTimeMS_ = now;
        return currentIntervalMS_;
    }

    void Reset() { *this = SystemTimeRecoder(); }

    // When the last update was, and what it returned.
    std::int64_t LastUpdateTimeMS() const noexcept { return lastUpdateTimeMS_; }
    std::int32_t CurrentIntervalMS() const noexcept { return currentIntervalMS_; }

private:
    std::int64_t lastUpdateTimeMS_ = CUtils::TickTimeMS();
    std::int32_t currentIntervalMS_ = 0;
};

}  // namespace Varnis
