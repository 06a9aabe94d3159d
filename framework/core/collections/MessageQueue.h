#pragma once

#include <cstdint>
#include <utility>

#include "framework/core/pool/CollectionObjectPool.h"
#include "framework/core/threading/DrainQueue.h"

namespace Varnis {

// Brings items from any thread to its owner, who works on them once per update.
template <class T>
class MessageQueue {
public:
    // How many items are pending.
    std::int32_t Count() const { return queue_.Count(); }

    void Enqueue(T item) { queue_.Enqueue(std::move(item)); }
    // Index 0 puts the item before everything pending; one that does not exist raises
    // IndexOutOfRangeException.
    void Insert(std::int32_t index, T item) { queue_.Insert(index, std::move(item)); }
    // Drops what is pending.
    void Clear() { queue_.Clear(); }

    // Calls action(item) for everything that is pending now, in order. What is added meanwhile waits for the
    // next call. An error of `action` reaches the caller; the items behind the failing one are lost.
    template <class Action>
    void ProcessMessages(Action&& action) {
        if (queue_.IsIdle()) return;
        const auto taken = CollectionObjectPool<T>::AllocList();
        queue_.Drain(*taken, action);
    }

private:
    DrainQueue<T> queue_;
};

}  // namespace Varnis
