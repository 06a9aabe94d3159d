#pragma once

#include <cstdint>
#include <sanitizer/allocator_interface.h>

inline thread_local std::int64_t NewCount = 0;

// Tests always run under a sanitizer. It replaces the functions that allocate, so only its hooks can count.
inline const int IsNewCounted = __sanitizer_install_malloc_and_free_hooks(
    [](const volatile void*, std::size_t) { ++NewCount; }, [](const volatile void*) {});

// How many times this thread has allocated memory. -1 if the hooks could not be set.
inline std::int64_t CountedNew() {
    return IsNewCounted != 0 ? NewCount : -1;
}
