#pragma once

#include <algorithm>
#include <cstdint>
#include <mutex>
#include <thread>
#include <utility>
#include <vector>

namespace Varnis {

// An unordered store that any thread fills and empties. A thread gets back what it put in itself, the newest
// first, and what others put in when it has nothing of its own.
template <class T>
class ConcurrentBag {
public:
    void Add(T item) {
        const std::scoped_lock lock(lock_);
        auto own = std::find_if(stacks_.begin(), stacks_.end(), IsOwn);
        if (own == stacks_.end()) own = stacks_.insert(own, {std::this_thread::get_id(), {}});
        own->items.push_back(std::move(item));
        ++count_;
    }

    // False when the bag is empty.
    bool TryTake(T& item) {
        // The old value of `item` is destroyed after the lock is released, because it may use this bag.
        [[maybe_unused]] T old = T();
        const std::scoped_lock lock(lock_);
        const auto stack = Next(stacks_);
        if (stack == stacks_.end()) return false;
        old = std::exchange(item, std::move(stack->items.back()));
        stack->items.pop_back();
        --count_;
        return true;
    }

    // What TryTake would give this thread.
    bool TryPeek(T& item) const {
        [[maybe_unused]] T old = T();
        const std::scoped_lock lock(lock_);
        const auto stack = Next(stacks_);
        if (stack == stacks_.end()) return false;
        old = std::exchange(item, stack->items.back());
        return true;
    }

    std::int32_t Count() const {
        const std::scoped_lock lock(lock_);
        return count_;
    }

private:
    struct Stack {
        std::thread::id owner;
        std::vector<T> items;
    };

    static bool IsOwn(const Stack& stack) { return stack.owner == std::this_thread::get_id(); }

    // The stack that this thread takes from.
    static auto Next(auto& stacks) {
        const auto own = std::find_if(stacks.begin(), stacks.end(), IsOwn);
        if (own != stacks.end() && !own->items.empty()) return own;
        return std::find_if(stacks.begin(), stacks.end(),
                            [](const Stack& stack) { return !stack.items.empty(); });
    }

    mutable std::mutex lock_;
    // One for each thread that ever put something in.
    std::vector<Stack> stacks_;
    std::int32_t count_ = 0;
};

}  // namespace Varnis
