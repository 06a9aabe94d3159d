#pragma once

#include <cstdint>
#include <exception>
#include <utility>

#include "framework/core/pool/CollectionPool.h"
#include "framework/core/threading/DrainQueue.h"
#include "framework/events/Event.h"

// Two queues that bring items from any thread to one owner, who works on them in each update. Both take their
// scratch lists from the owner's pool, so ProcessMessages belongs to the owner's thread. The pool outlives
// them.
namespace Varnis::Threading {

// A failing item ends the drain: its error reaches the owner, and the items behind it are lost.
template <class T>
class SyncMessageQueue {
public:
    explicit SyncMessageQueue(SingleThreadCollectionPool& pool) : pool_(pool) {}

    void Enqueue(T item) { queue_.Enqueue(std::move(item)); }
    // All of them in one step, so that none of another thread comes between them.
    template <class Sequence>
    requires requires(const Sequence& items) { std::begin(items); }
    void Enqueue(const Sequence& items) { queue_.EnqueueAll(items); }
    // Index 0 puts the item before everything pending; one that does not exist raises
    // IndexOutOfRangeException.
    void Insert(std::int32_t index, T item) { queue_.Insert(index, std::move(item)); }
    // Drops what is pending.
    void Clear() { queue_.Clear(); }

    // Calls action(item) for everything that is pending now, in order. What is added meanwhile waits for the
    // next call.
    template <class Action>
    void ProcessMessages(Action&& action) {
        if (queue_.IsIdle()) return;
        const auto taken = pool_.AllocList<T>();
        queue_.Drain(*taken, action);
    }

private:
    SingleThreadCollectionPool& pool_;
    DrainQueue<T> queue_;
};

// A failing item goes to OnError, or nowhere when nobody listens, and the drain goes on.
template <class T>
class SingleThreadMessageQueue {
public:
    explicit SingleThreadMessageQueue(SingleThreadCollectionPool& pool) : pool_(pool) {}

    // Add listeners before other threads fill the queue. One that throws ends the drain, and hears of its own
    // error.
    Event<const std::exception_ptr&> OnError;

    void Enqueue(T item) { queue_.Enqueue(std::move(item)); }
    void Insert(std::int32_t index, T item) { queue_.Insert(index, std::move(item)); }
    void Clear() { queue_.Clear(); }

    template <class Action>
    void ProcessMessages(Action&& action) {
        if (queue_.IsIdle()) return;
        try {
            const auto taken = pool_.AllocList<T>();
            queue_.Drain(*taken, action, OnError);
        } catch (...) {
            OnError(std::current_exception());
        }
    }

private:
    SingleThreadCollectionPool& pool_;
    DrainQueue<T> queue_;
};

}  // namespace Varnis::Threading
