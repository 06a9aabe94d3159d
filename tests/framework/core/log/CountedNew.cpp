#include "tests/framework/core/log/CountedNew.h"

#include <sanitizer/allocator_interface.h>

namespace {

thread_local std::int64_t count = 0;

void OnAllocation(const volatile void*, std::size_t) {
    ++count;
}

void OnRelease(const volatile void*) {}

// Tests always run under a sanitizer, which has the heap to itself and reports what happens there.
const int installed = __sanitizer_install_malloc_and_free_hooks(OnAllocation, OnRelease);

}  // namespace

std::int64_t CountedNew() {
    return installed != 0 ? count : -1;
}
