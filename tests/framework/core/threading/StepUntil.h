#pragma once

#include <chrono>
#include <thread>

#include "framework/core/base/Exceptions.h"

namespace Varnis {

// Calls `step` until `condition` is true, to wait for other threads. TimeoutException after a minute.
template <class Condition, class Step>
void StepUntil(Condition condition, Step step) {
    const auto end = std::chrono::steady_clock::now() + std::chrono::minutes(1);
    while (!condition()) {
        if (std::chrono::steady_clock::now() > end) throw TimeoutException();
        step();
        std::this_thread::sleep_for(std::chrono::microseconds(200));
    }
}

}  // namespace Varnis
