#include "framework/core/time/SystemTimeRecoder.h"

#include "framework/core/util/Clock.h"

namespace Varnis {

SystemTimeRecoder::SystemTimeRecoder() : lastUpdateTimeMS_(CUtils::TickTimeMS()) {}

std::int32_t SystemTimeRecoder::Update() {
    const std::int64_t now = CUtils::TickTimeMS();
    currentIntervalMS_ = static_cast<std::int32_t>(now - lastUpdateTimeMS_);
    lastUpdateTimeMS_ = now;
    return currentIntervalMS_;
}

}  // namespace Varnis
