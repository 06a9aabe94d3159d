#pragma once

#include <atomic>
#include <condition_variable>
#include <cstdint>
#include <mutex>
#include <thread>

#include "framework/core/base/Exceptions.h"

namespace Varnis {

// The lock of one object, which its callers may take as well. The thread that holds it may take it again and
// has to release it as often. While it holds the lock it can also wait until another thread pulses.
//
//     std::scoped_lock lock(monitor);
//     while (items.empty()) monitor.Wait();
class Monitor {
public:
    Monitor() = default;
    Monitor(const Monitor&) = delete;
    Monitor& operator=(const Monitor&) = delete;

    // These names make it a lock for std::scoped_lock and its kin.
    void lock() {
        if (IsHeld()) {
            ++depth_;
            return;
        }
        mutex_.lock();
        Claim(1);
    }

    bool try_lock() {
        if (IsHeld()) {
            ++depth_;
            return true;
        }
        if (!mutex_.try_lock()) return false;
        Claim(1);
        return true;
    }

    // Only for the thread that holds the lock.
    void unlock() {
        if (--depth_ > 0) return;
        holder_.store(std::thread::id(), std::memory_order_relaxed);
        mutex_.unlock();
    }

    // True on the thread that holds the lock.
    bool IsHeld() const noexcept {
        return holder_.load(std::memory_order_relaxed) == std::this_thread::get_id();
    }

    // Releases the lock at all its levels, sleeps until a pulse, and takes it again at the same levels. May
    // also wake without a pulse, so callers test what they wait for in a loop. Wait, Pulse and PulseAll raise
    // InvalidOperationException on a thread that does not hold the lock.
    void Wait() {
        RequireHeld();
        const std::int32_t depth = depth_;
        holder_.store(std::thread::id(), std::memory_order_relaxed);
        std::unique_lock lock(mutex_, std::adopt_lock);
        pulse_.wait(lock);
        lock.release();
        Claim(depth);
    }

    // Wakes one waiting thread, or all of them. They go on when the lock is free.
    void Pulse() {
        RequireHeld();
        pulse_.notify_one();
    }
    void PulseAll() {
        RequireHeld();
        pulse_.notify_all();
    }

private:
    void Claim(std::int32_t depth) noexcept {
        holder_.store(std::this_thread::get_id(), std::memory_order_relaxed);
        depth_ = depth;
    }

    void RequireHeld() const {
        if (!IsHeld()) throw InvalidOperationException("The monitor is not held by the calling thread.");
    }

    std::mutex mutex_;
    std::condition_variable pulse_;
    std::atomic<std::thread::id> holder_{};
    std::int32_t depth_ = 0;
};

}  // namespace Varnis
