#pragma once

#include <algorithm>
#include <atomic>
#include <cstdint>
#include <exception>
#include <mutex>
#include <utility>
#include <vector>

#include "framework/core/base/Exceptions.h"
#include "framework/core/threading/Monitor.h"

namespace Varnis {

// The core of every queue that any thread fills and one owner empties: the owner takes everything pending in
// one short locked step and then works on it with the lock released.
//
//     if (queue.IsIdle()) return;
//     const auto taken = pool.AllocList<Message>();
//     queue.Drain(*taken, [&](const Message& message) { Handle(message); });
template <class T>
class DrainQueue {
public:
    void Enqueue(T item) {
        const std::scoped_lock lock(lock_);
        pending_.push_back(std::move(item));
        ++additions_;
    }

    // Adds all items in one locked step, in their order.
    template <class Sequence>
    void EnqueueAll(const Sequence& items) {
        const std::scoped_lock lock(lock_);
        pending_.insert(pending_.end(), std::begin(items), std::end(items));
        ++additions_;
    }

    // Adds the item at a position among the pending ones; 0 puts it before all of them. A position that does
    // not exist raises IndexOutOfRangeException and adds nothing.
    void Insert(std::int32_t index, T item) {
        const std::scoped_lock lock(lock_);
        if (index < 0 || static_cast<std::size_t>(index) > pending_.size()) throw IndexOutOfRangeException();
        pending_.insert(pending_.begin() + index, std::move(item));
        ++additions_;
    }

    std::int32_t Count() const {
        const std::scoped_lock lock(lock_);
        return static_cast<std::int32_t>(pending_.size());
    }

    // True when nothing was added since the last drain. Takes no lock: an item that is added at the same time
    // may only be seen by the next call.
    bool IsIdle() const noexcept { return additions_.load(std::memory_order_relaxed) == 0; }

    // Drops what is pending.
    void Clear() {
        // The items are destroyed after the lock is released.
        std::vector<T> dropped;
        const std::scoped_lock lock(lock_);
        dropped.swap(pending_);
        additions_ = 0;
    }

    // Takes back one pending item; false when it is not pending any more.
    bool TryRemove(const T& item) {
        const std::scoped_lock lock(lock_);
        const auto found = std::find(pending_.begin(), pending_.end(), item);
        if (found == pending_.end()) return false;
        pending_.erase(found);
        return true;
    }

    // Copies what is pending, without waiting: false when another thread is just using the queue.
    bool TryCopyTo(std::vector<T>& items) const {
        const std::unique_lock lock(lock_, std::try_to_lock);
        if (lock) items = pending_;
        return lock.owns_lock();
    }

    // Runs `action` on each item that is pending now, in order. What is added meanwhile waits for the next
    // drain, so a drain always ends. `taken` is an empty list that holds the items as long as the caller
    // keeps it. An error of `action` ends the drain; the items behind it are lost.
    template <class List, class Action>
    void Drain(List& taken, Action&& action) {
        Take(taken);
        for (T& item : taken) action(item);
    }

    // Like the other Drain, but an error goes to `onError` as a std::exception_ptr, and the drain goes on.
    template <class List, class Action, class OnError>
    void Drain(List& taken, Action&& action, OnError&& onError) {
        Drain(taken, [&](T& item) {
            try {
                action(item);
            } catch (...) {
                onError(std::current_exception());
            }
        });
    }

    // Moves what is pending to the end of `taken`.
    template <class List>
    void Take(List& taken) {
        const std::scoped_lock lock(lock_);
        for (T& item : pending_) taken.Add(std::move(item));
        pending_.clear();
        additions_ = 0;
    }

private:
    mutable Monitor lock_;
    std::vector<T> pending_;
    std::atomic<std::int32_t> additions_{0};
};

}  // namespace Varnis
