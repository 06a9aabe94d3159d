#pragma once

#include <cstddef>
#include <memory_resource>

namespace Simulation {

// Memory on the stack for a list that lasts as long as a call, so that a tick takes none from elsewhere:
//
//     CallMemory<64 * sizeof(int)> memory;
//     std::pmr::vector<int> choices(&memory);
//     choices.reserve(64);
//
// The first block that a list asks for lies here, if it fits. All others come from the heap.
template <std::size_t Size>
class CallMemory final : public std::pmr::memory_resource {
    void* do_allocate(std::size_t size, std::size_t alignment) override {
        if (isTaken_ || size > Size || alignment > alignof(std::max_align_t))
            return std::pmr::new_delete_resource()->allocate(size, alignment);
        isTaken_ = true;
        return bytes_;
    }
    void do_deallocate(void* place, std::size_t size, std::size_t alignment) override {
        if (place != bytes_) std::pmr::new_delete_resource()->deallocate(place, size, alignment);
    }
    bool do_is_equal(const memory_resource& other) const noexcept override { return this == &other; }

    bool isTaken_ = false;
    alignas(std::max_align_t) std::byte bytes_[Size];
};

}  // namespace Simulation
