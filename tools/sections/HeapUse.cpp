#include "tools/sections/HeapUse.h"

#include <cstdlib>
#include <malloc.h>
#include <new>

// Plain numbers will do, since the tool has only one thread.
namespace {

std::int64_t use = 0;
std::int64_t peak = 0;

void Free(void* memory) noexcept {
    use -= static_cast<std::int64_t>(malloc_usable_size(memory));
    std::free(memory);
}

}  // namespace

std::int64_t HeapUse() {
    return use;
}
std::int64_t HeapPeak() {
    return peak;
}
void ForgetPeak() {
    peak = use;
}

void* operator new(std::size_t size) {
    void* const memory = std::malloc(size);
    if (memory == nullptr) throw std::bad_alloc();
    use += static_cast<std::int64_t>(malloc_usable_size(memory));
    if (use > peak) peak = use;
    return memory;
}
void* operator new(std::size_t size, const std::nothrow_t&) noexcept {
    try {
        return operator new(size);
    } catch (const std::bad_alloc&) {
        return nullptr;
    }
}
void operator delete(void* memory) noexcept {
    Free(memory);
}
void operator delete(void* memory, std::size_t) noexcept {
    Free(memory);
}
