#pragma once

#include <mutex>
#include <utility>

#include "framework/core/base/Event.h"

namespace Varnis {

// An event whose listeners may come and go while other threads raise it. They are called without its lock.
template <class... Args>
class SharedEvent {
public:
    void Add(Listener<Args...> listener) {
        const std::scoped_lock lock(lock_);
        event_.Add(std::move(listener));
    }
    template <auto Method, class Owner>
    void Add(Owner* owner) {
        Add(Listener<Args...>::template Of<Method>(owner));
    }

    void Remove(const Listener<Args...>& listener) {
        const std::scoped_lock lock(lock_);
        event_.Remove(listener);
    }
    template <auto Method, class Owner>
    void Remove(Owner* owner) {
        Remove(Listener<Args...>::template Of<Method>(owner));
    }

    void Clear() {
        const std::scoped_lock lock(lock_);
        event_.Clear();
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

    mutable std::mutex lock_;
    Event<Args...> event_;
};

}  // namespace Varnis
