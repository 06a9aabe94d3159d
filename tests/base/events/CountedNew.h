#pragma once

#include <cstdint>
#include <sanitizer/allocator_interface.h>

inline thread_local std::int64_t NewCount = 0;

// Tests always run under a sanitizer, which has the heap to itself and reports what happens there.
inline const int IsNewCounted = __sanitizer_install_malloc_and_free_hooks(
    [](const volatile void*, std::size_t) { ++NewCount; }, [](const volatile void*) {});

// How often this thread has taken memory from the heap.
inline std::int64_t CountedNew() {
    return IsNewCounted != 0 ? NewCount : -1;
}
