#pragma once

#include <cstdint>

namespace Varnis {

// Measures the time between its updates, by TickTimeMS.
class SystemTimeRecoder {
public:
    SystemTimeRecoder();

    // The milliseconds since the last update, reset or construction.
    std::int32_t Update();
    void Reset() { *this = SystemTimeRecoder(); }

    // When the last update was, and what it returned.
    std::int64_t LastUpdateTimeMS() const noexcept { return lastUpdateTimeMS_; }
    std::int32_t CurrentIntervalMS() const noexcept { return currentIntervalMS_; }

private:
    std::int64_t lastUpdateTimeMS_;
    std::int32_t currentIntervalMS_ = 0;
};

}  // namespace Varnis
