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
        const std::scoped_lock lock(lock_);
        std::vector<T>* items = Next();
        if (items == nullptr) return false;
        item = std::move(items->back());
        items->pop_back();
        --count_;
        return true;
    }

    // What TryTake would give this thread.
    bool TryPeek(T& item) const {
        const std::scoped_lock lock(lock_);
        const std::vector<T>* items = Next();
        if (items != nullptr) item = items->back();
        return items != nullptr;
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

    std::vector<T>* Next() const {
        if (count_ == 0) return nullptr;
        const auto own = std::find_if(stacks_.begin(), stacks_.end(), IsOwn);
        if (own != stacks_.end() && !own->items.empty()) return &own->items;
        const auto any = std::find_if(stacks_.begin(), stacks_.end(),
                                      [](const Stack& stack) { return !stack.items.empty(); });
        return &any->items;
    }

    mutable std::mutex lock_;
    // One for each thread that ever put something in.
    mutable std::vector<Stack> stacks_;
    std::int32_t count_ = 0;
};

}  // namespace Varnis
