#pragma once

#include <atomic>
#include <functional>
#include <mutex>
#include <utility>

#include "framework/core/threading/Monitor.h"

namespace Varnis::Concurrent {

// A value that its factory makes on first use, once, whichever thread asks first. A factory that fails passes
// its error to the reader, and the next reader tries again.
template <class T>
class LazyReference {
public:
    explicit LazyReference(std::function<T()> init) : init_(std::move(init)) {}

    const T& Value() {
        if (inited_.load(std::memory_order_acquire)) return value_;
        const std::scoped_lock lock(lock_);
        if (!inited_.load(std::memory_order_relaxed)) {
            value_ = init_();
            inited_.store(true, std::memory_order_release);
        }
        return value_;
    }

private:
    Monitor lock_;
    std::atomic<bool> inited_{false};
    const std::function<T()> init_;
    T value_{};
};

}  // namespace Varnis::Concurrent
