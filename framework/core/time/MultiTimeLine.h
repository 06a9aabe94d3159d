#pragma once

#include <algorithm>
#include <cstdint>
#include <vector>

#include "framework/core/base/Ref.h"
#include "framework/core/time/SystemTimeRecoder.h"
#include "framework/core/time/TimeExpire.h"

namespace Varnis {

// Several countdowns at once; each is removed when it ends. The line is enabled while any of them runs.
class MultiTimeLine {
public:
    std::vector<Ref<TimeExpire<std::int32_t>>> Times;

    bool Enable() const noexcept { return !Times.empty(); }

    Ref<TimeExpire<std::int32_t>> Add(std::int32_t timeMS) {
        return Times.emplace_back(MakeRef<TimeExpire<std::int32_t>>(timeMS));
    }

    // Ends the countdown for all its holders. False when it was not in this line.
    bool Remove(const Ref<TimeExpire<std::int32_t>>& task) {
        task->End();
        const auto found = std::find(Times.begin(), Times.end(), task);
        if (found == Times.end()) return false;
        Times.erase(found);
        return true;
    }

    void Clear() {
        for (const auto& time : Times) time->End();
        Times.clear();
    }

    void Update(std::int32_t intervalMS) {
        std::erase_if(Times, [intervalMS](const auto& time) { return time->Update(intervalMS); });
    }
};

// Measures the elapsed time itself, by TickTimeMS.
class SystemMultiTimeLine : public MultiTimeLine {
public:
    void Update() { MultiTimeLine::Update(clock_.Update()); }

private:
    SystemTimeRecoder clock_;
};

}  // namespace Varnis
