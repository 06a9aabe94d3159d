#pragma once

#include <chrono>
#include <thread>

#include "framework/core/base/Exceptions.h"

namespace Varnis {

// Calls `step` until it is so, for what other threads bring. No machine is so busy that it takes a minute;
// then it is a TimeoutException.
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
