/*
 * Replaces the global operator new and delete of the program, so that a call of new raises two
 * relaxed or thread-local counters before malloc serves it, and the two functions declared in the
 * header read them.
 */
#include "benchmarks/base/geometry/AllocationCount.h"

#include <atomic>
#include <cstdlib>
#include <new>

namespace {

std::atomic<std::int64_t> allocations{0};
thread_local std::int64_t own_allocations = 0;

}  // namespace

std::int64_t AllocationCount() {
    return allocations.load(std::memory_order_relaxed);
}

std::int64_t OwnAllocationCount() {
    return own_allocations;
}

void* operator new(std::size_t size) {
    allocations.fetch_add(1, std::memory_order_relaxed);
    ++own_allocations;
    if (void* memory = std::malloc(size)) return memory;
    throw std::bad_alloc();
}
void operator delete(void* memory) noexcept {
    std::free(memory);
}
void operator delete(void* memory, std::size_t) noexcept {
    std::free(memory);
}
