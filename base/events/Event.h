#pragma once

#include <algorithm>
#include <exception>
#include <iterator>
#include <memory>
#include <utility>
#include <vector>

#include "base/events/Listener.h"

namespace Varnis {

// Calls its listeners in the order in which they were added. A call goes through the listeners that were
// there when it began: one that is added meanwhile waits for the next call, one that is removed meanwhile is
// still called, and one whose owner has ended hears nothing more. A call allocates nothing, and a listener
// may destroy the event. There is no lock: owners add their listeners before other threads can raise the
// event, or use a SharedEvent.
//
//     scored.Add<&Screen::OnScore>(this);                              // as long as this ListenerOwner lives
//     scores_ = scored.Subscribe([this](int score) { Show(score); });  // as long as scores_ keeps it
//     scored.Add([](int score) { std::cout << score; });               // as long as the event lives
template <class... Args>
class Event {
public:
    // The same listener may be added twice and is then called twice.
    void Add(Listener<Args...> listener) {
        if (!listener) return;
        // Freed at the very end, since a destructor in it may call this event again.
        std::shared_ptr<List> former;
        // A running call keeps its list, so the new listener goes into a copy.
        if (!listeners_ || listeners_.use_count() > 1 || listeners_->size() == listeners_->capacity())
            former = std::exchange(listeners_, CopyWithRoom());
        listeners_->push_back(std::move(listener));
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

    // Removes the listener added last among equal ones; nothing when there is none.
    void Remove(const Listener<Args...>& listener) {
        if (!listeners_) return;
        const auto found = std::find(listeners_->rbegin(), listeners_->rend(), listener);
        if (found == listeners_->rend()) return;
        auto changed = std::make_shared<List>(*listeners_);
        changed->erase(changed->begin() + (listeners_->rend() - found - 1));
        listeners_ = std::move(changed);
    }

    template <auto Method, class Owner>
    void Remove(Owner* owner) {
        Remove(Listener<Args...>::template Of<Method>(owner));
    }

    bool Contains(const Listener<Args...>& listener) const noexcept {
        return listeners_ && std::find(listeners_->begin(), listeners_->end(), listener) != listeners_->end();
    }

    void Clear() noexcept { listeners_ = nullptr; }

    bool IsEmpty() const noexcept {
        return !listeners_ || std::none_of(listeners_->begin(), listeners_->end(),
                                           [](const auto& listener) { return listener.IsAlive(); });
    }

    // A listener that throws ends the call; its error reaches the caller.
    template <class... Given>
    void operator()(Given&&... args) const {
        CallEach([](const std::exception_ptr&) { throw; }, args...);
    }

    // For places where one listener's error must not reach the others: `onError` gets the error, as a
    // std::exception_ptr, and the next listener follows.
    template <class OnError, class... Given>
    void CallEach(const OnError& onError, Given&&... args) const {
        const std::shared_ptr<const List> listeners = listeners_;
        if (!listeners) return;
        for (const auto& listener : *listeners) {
            try {
                listener(args...);
            } catch (...) {
                onError(std::current_exception());
            }
        }
    }

private:
    using List = std::vector<Listener<Args...>>;

    // Leaves out listeners whose owners are gone, so that they never pile up.
    std::shared_ptr<List> CopyWithRoom() const {
        auto copy = std::make_shared<List>();
        if (listeners_) {
            const auto isAlive = [](const auto& listener) { return listener.IsAlive(); };
            copy->reserve(2 * std::count_if(listeners_->begin(), listeners_->end(), isAlive) + 1);
            std::copy_if(listeners_->begin(), listeners_->end(), std::back_inserter(*copy), isAlive);
        }
        return copy;
    }

    std::shared_ptr<List> listeners_;
};

}  // namespace Varnis
