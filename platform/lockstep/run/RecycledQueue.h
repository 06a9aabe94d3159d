#pragma once

#include <utility>
#include <vector>

namespace Lockstep {

// A queue whose elements keep their own memory for the next ones, so that a steady flow allocates nothing.
template <class T>
class RecycledQueue {
public:
    bool IsEmpty() const noexcept { return count_ == 0; }
    std::size_t Count() const noexcept { return count_; }

    // Appends an element that may hold old values: the caller replaces all of them.
    T& Push() {
        if (count_ == ring_.size()) Grow();
        return ring_[(first_ + count_++) % ring_.size()];
    }
    T& Front() noexcept { return ring_[first_]; }
    const T& operator[](std::size_t index) const noexcept { return ring_[(first_ + index) % ring_.size()]; }
    void Pop() noexcept {
        first_ = (first_ + 1) % ring_.size();
        --count_;
    }
    void Clear() noexcept { count_ = 0; }

private:
    void Grow() {
        std::vector<T> larger(ring_.empty() ? 4 : ring_.size() * 2);
        for (std::size_t i = 0; i < count_; ++i) larger[i] = std::move(ring_[(first_ + i) % ring_.size()]);
        ring_ = std::move(larger);
        first_ = 0;
    }

    std::vector<T> ring_;
    std::size_t first_ = 0;
    std::size_t count_ = 0;
};

}  // namespace Lockstep
