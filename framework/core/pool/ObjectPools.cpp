/*
 * Keeps the switches and counters that the pools of the process share. ConcurrentObjectPool reads
 * the switches in Get and Release and reports what became of an object through the Record
 * functions. The counters change under one lock, while the switches are separate atomics that can
 * be read without it.
 */
#include "framework/core/pool/ObjectPools.h"

#include <atomic>
#include <mutex>

namespace Varnis::ObjectPools {

namespace {

std::atomic<bool> pooling{false};
// ConcurrentObjectPool takes zero or less as no limit.
std::atomic<std::int32_t> maxObjectCount{0};
std::atomic<bool> counting{false};

struct Counters {
    std::mutex lock;
    Statistics now;
};

Counters& Shared() {
    static auto& counters = *new Counters();
    return counters;
}

// Adds the change to the total and to the entry of the type under the same lock, so the two agree
// in every copy.
void Record(const TypeInfo& type, std::int64_t Tuple::*counter, std::int64_t change) {
    // Changes made while counting is off are lost. If it is turned on with three objects idle,
    // taking one out gives a PoolCount of -1.
    if (!EnableStatistics()) return;
    Counters& counters = Shared();
    const std::scoped_lock lock(counters.lock);
    counters.now.Total.*counter += change;
    if (Tuple* present = counters.now.Types.Find(&type)) {
        present->*counter += change;
    } else {
        Tuple first;
        first.*counter = change;
        counters.now.Types.Add(&type, first);
    }
}

}  // namespace

bool EnableObjectPool() noexcept {
    return pooling.load(std::memory_order_relaxed);
}
void SetEnableObjectPool(bool enable) noexcept {
    pooling.store(enable, std::memory_order_relaxed);
}

std::int32_t MaxObjectCount() noexcept {
    return maxObjectCount.load(std::memory_order_relaxed);
}
void SetMaxObjectCount(std::int32_t count) noexcept {
    maxObjectCount.store(count, std::memory_order_relaxed);
}

bool EnableStatistics() noexcept {
    return counting.load(std::memory_order_relaxed);
}
void SetEnableStatistics(bool enable) noexcept {
    counting.store(enable, std::memory_order_relaxed);
}

Statistics CurrentStatistics() {
    const std::scoped_lock lock(Shared().lock);
    // The copy is complete before the lock is released. Separate calls may see different moments,
    // so take figures that must match from one copy.
    return Shared().now;
}

std::int64_t TotalAllocCount() {
    return CurrentStatistics().Total.AllocCount;
}
std::int64_t TotalPoolCount() {
    return CurrentStatistics().Total.PoolCount;
}
std::int64_t TotalDropCount() {
    return CurrentStatistics().Total.DropCount;
}

void RecordAlloc(const TypeInfo& type) {
    Record(type, &Tuple::AllocCount, 1);
}
void RecordInPool(const TypeInfo& type) {
    Record(type, &Tuple::PoolCount, 1);
}
void RecordOutPool(const TypeInfo& type) {
    Record(type, &Tuple::PoolCount, -1);
}
void RecordDropPool(const TypeInfo& type) {
    Record(type, &Tuple::DropCount, 1);
}

// Resets the counters only; idle objects stay in their pools. With statistics off, the last
// figures remain.
void ClearPool() {
    if (!EnableStatistics()) return;
    const std::scoped_lock lock(Shared().lock);
    Shared().now = {};
}

}  // namespace Varnis::ObjectPools
