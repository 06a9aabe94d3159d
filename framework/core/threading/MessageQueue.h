#pragma once

#include <cstdint>
#include <exception>
#include <utility>

#include "base/events/Event.h"
#include "framework/core/collections/ArrayList.h"
#include "framework/core/threading/DrainQueue.h"

namespace Varnis {

// Brings items from any thread to one owner, which handles them once per update.
template <class T>
class MessageQueue {
public:
    // Raised for each item that fails; the other items are handled all the same. Without a listener, the
    // first error reaches the owner, and the items behind it are lost.
    //
    // Add listeners before other threads fill the queue. A listener that throws ends the drain, and is called
    // with its own error.
    Event<const std::exception_ptr&> OnError;

    // How many items are pending.
    std::int32_t Count() const { return queue_.Count(); }

    void Enqueue(T item) { queue_.Enqueue(std::move(item)); }
    // Adds all items in one step, so that no item of another thread comes between them.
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
        // A call from within `action` finds an empty taken_ and allocates memory for itself.
        ArrayList<T> taken = std::move(taken_);
        if (OnError.IsEmpty()) {
            queue_.Drain(taken, action);
        } else {
            try {
                queue_.Drain(taken, action, OnError);
            } catch (...) {
                OnError(std::current_exception());
            }
        }
        taken.Clear();
        taken_ = std::move(taken);
    }

private:
    DrainQueue<T> queue_;
    // Empty, and kept for its memory.
    ArrayList<T> taken_;
};

}  // namespace Varnis
