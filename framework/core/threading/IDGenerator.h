#pragma once

#include <algorithm>
#include <cstdint>
#include <mutex>

#include "framework/core/threading/Monitor.h"

namespace Varnis::Concurrent {

// Gives out increasing identifiers, beginning with 1.
class IDGenerator {
public:
    std::uint32_t NextID() {
        const std::scoped_lock lock(lock_);
        return ++last_;
    }

    // Takes note of an identifier that came from elsewhere: all later ones lie above it. Returns it.
    std::uint32_t Regist(std::uint32_t value) {
        const std::scoped_lock lock(lock_);
        last_ = std::max(last_, value);
        return value;
    }

private:
    Monitor lock_;
    std::uint32_t last_ = 0;
};

}  // namespace Varnis::Concurrent
