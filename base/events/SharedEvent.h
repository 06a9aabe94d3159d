#pragma once

#include <mutex>
#include <utility>

#include "base/events/Event.h"

namespace Varnis {

// An event whose listeners may come and go while other threads raise it. They are called without its lock.
template <class... Args>
class SharedEvent {
public:
    void Add(Listener<Args...> listener) {
        Change([&](auto& event) { event.Add(std::move(listener)); });
    }
    template <auto Method, class Owner>
    void Add(Owner* owner) {
        Add(Listener<Args...>::template Of<Method>(owner));
    }

    [[nodiscard]] Subscription Subscribe(Listener<Args...> listener) {
        Subscription subscription;
        Add(std::move(listener).OwnedBy(subscription));
        return subscription;
    }

    void Remove(const Listener<Args...>& listener) {
        Change([&](auto& event) { event.Remove(listener); });
    }
    template <auto Method, class Owner>
    void Remove(Owner* owner) {
        Remove(Listener<Args...>::template Of<Method>(owner));
    }

    void Clear() {
        Change([](auto& event) { event.Clear(); });
    }

    bool IsEmpty() const { return Snapshot().IsEmpty(); }

    template <class... Given>
    void operator()(Given&&... args) const {
        Snapshot()(args...);
    }

private:
    Event<Args...> Snapshot() const {
        const std::scoped_lock lock(lock_);
        return event_;
    }

    template <class F>
    void Change(const F& change) {
        // While `former` shares the list, the event changes a copy: other threads may be going through the
        // list. `former` is freed after the lock is released, since a destructor in it may call this event
        // again.
        Event<Args...> former;
        const std::scoped_lock lock(lock_);
        former = event_;
        change(event_);
    }

    mutable std::mutex lock_;
    Event<Args...> event_;
};

}  // namespace Varnis
