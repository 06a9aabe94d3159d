#pragma once

#include <functional>
#include <memory>
#include <vector>

#include "platform/lockstep/events/EventBase.h"
#include "platform/lockstep/frame/Log.h"

namespace Lockstep {

// Who wants to hear what. Each subscription belongs to a listener, any object with a fixed address, so that
// one call ends all that it has. Handlers may add and remove subscriptions, their own too: who is removed
// hears nothing from then on, who is added hears the next call. What a handler throws is logged.
class SubscriptionList {
public:
    explicit SubscriptionList(const LogSink& log) : log_(log) {}

    void Add(int id, const void* listener, std::function<void(void*)> handler);
    void Remove(const void* listener) noexcept;
    // In the order in which they were added.
    void Call(int id, void* argument);

private:
    struct Entry {
        int Id;
        const void* Listener;  // null once it is removed
        std::function<void(void*)> Handler;
    };

    const LogSink& log_;
    std::vector<std::shared_ptr<Entry>> entries_;
    int calls_ = 0;
};

// Delivers events to the view by their classes.
class EventSubscriptions {
public:
    explicit EventSubscriptions(const LogSink& log) : list_(log) {}

    // The event is good for the length of the call.
    template <class TEvent>
    void Subscribe(const void* listener, std::function<void(TEvent&)> handler) {
        list_.Add(TEvent::ID, listener, [handler = std::move(handler)](void* event) {
            handler(static_cast<TEvent&>(*static_cast<EventBase*>(event)));
        });
    }
    void UnsubscribeListener(const void* listener) noexcept { list_.Remove(listener); }
    void Deliver(EventBase& event) { list_.Call(event.Id, &event); }

private:
    SubscriptionList list_;
};

}  // namespace Lockstep
