/*
 * Supplies two times: a tick count whose source can be replaced, and the local wall clock, which
 * ignores that replacement.
 */
#include "framework/core/util/Clock.h"

#include <atomic>
#include <chrono>
#include <ctime>

namespace Varnis::CUtils {

namespace {

std::atomic<std::int64_t (*)()> otherClock{nullptr};

}  // namespace

void SetTickClock(std::int64_t (*clock)()) {
    otherClock = clock;
}

std::int64_t TickTimeMS() {
    // One load serves both the check and the call, so a change between them cannot lead to calling
    // null.
    if (auto* const other = otherClock.load(std::memory_order_relaxed)) return other();
    using Clock = std::chrono::steady_clock;
    static const Clock::time_point start = Clock::now();
    return std::chrono::duration_cast<std::chrono::milliseconds>(Clock::now() - start).count();
}

std::int64_t CurrentTimeMS() {
    constexpr std::int64_t kMillisecondsFromYear1To1970 = 62135596800000;
    const auto now = std::chrono::system_clock::now().time_since_epoch();
    const std::time_t seconds = std::chrono::duration_cast<std::chrono::seconds>(now).count();
    std::tm local{};
    localtime_r(&seconds, &local);
    // The offset is in seconds east of UTC: 3600 adds 3600000 milliseconds.
    return kMillisecondsFromYear1To1970 + local.tm_gmtoff * 1000 +
           std::chrono::duration_cast<std::chrono::milliseconds>(now).count();
}

}  // namespace Varnis::CUtils
