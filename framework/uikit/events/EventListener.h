#pragma once

#include <string>
#include <type_traits>
#include <utility>

#include "base/events/Event.h"
#include "framework/core/threading/Task.h"
#include "framework/uikit/events/EventContext.h"

namespace Kui {

// The listeners to one event of one node:
//
//     button->OnClick().Add<&Screen::OnBuy>(this);             // as long as this ListenerOwner lives
//     button->OnClick().Add([] { std::cout << "clicked"; });   // as long as the button is not disposed of
//
// A callback takes the context (const Ref<EventContext>&) or nothing, and may return a Task, which nobody
// waits for. Callbacks with the context are called first, then those without, then those without that return
// a Task, then those with the context that do. An equal callback is only held once: added again, it moves to
// the end.
class EventListener {
public:
    using Context = const Ref<EventContext>&;

    explicit EventListener(std::string_view event) : event_(event) {}

    template <class F>
    void Add(F call) {
        AddEqualOnce(KindOf<F>(), ToListener(std::move(call)));
    }
    template <auto Method, class Owner>
    void Add(Owner* owner) {
        AddEqualOnce(KindOf<Bound<Method, Owner>>(), ListenerOf<Method>(owner));
    }
    // Adds a callback for as long as the subscription is kept.
    template <class F>
    [[nodiscard]] Varnis::Subscription Subscribe(F call) {
        if (isClosed_) return {};
        return KindOf<F>().Subscribe(ToListener(std::move(call)));
    }

    template <class... Args>
    void Remove(const Varnis::Listener<Args...>& listener) {
        KindOf<Varnis::Listener<Args...>>().Remove(listener);
    }
    template <auto Method, class Owner>
    void Remove(Owner* owner) {
        KindOf<Bound<Method, Owner>>().Remove(ListenerOf<Method>(owner));
    }
    void Clear() noexcept { kinds_ = {}; }

    const std::string& Name() const noexcept { return event_; }
    bool IsEmpty() const noexcept {
        return kinds_.WithContext.IsEmpty() && kinds_.Plain.IsEmpty() && kinds_.PlainTasks.IsEmpty() &&
               kinds_.TasksWithContext.IsEmpty();
    }

private:
    friend class Component;
    friend class Node;

    using WithContext = Varnis::Listener<Context>;
    using Plain = Varnis::Listener<>;
    struct Kinds {
        Varnis::Event<Context> WithContext;
        Varnis::Event<> Plain;
        Varnis::Event<> PlainTasks;
        Varnis::Event<Context> TasksWithContext;
    };

    // A method as a function object.
    template <auto Method, class Owner>
    struct Bound {
        Owner* Object;
        auto operator()(
            Context context) const requires std::is_invocable_v<decltype(Method), Owner*, Context> {
            return std::invoke(Method, Object, context);
        }
        auto operator()() const requires std::is_invocable_v<decltype(Method), Owner*> {
            return std::invoke(Method, Object);
        }
    };
    template <class Result>
    static constexpr bool IsTask = false;
    template <class T>
    static constexpr bool IsTask<Varnis::Task<T>> = true;

    template <class F>
    static constexpr bool TakesContext = std::is_invocable_v<F&, Context>;
    template <class... Args>
    static constexpr bool TakesContext<Varnis::Listener<Args...>> = sizeof...(Args) != 0;

    template <class F>
    auto& KindOf() {
        if constexpr (TakesContext<F>) {
            if constexpr (IsTask<std::invoke_result_t<F&, Context>>)
                return kinds_.TasksWithContext;
            else
                return kinds_.WithContext;
        } else {
            if constexpr (IsTask<std::invoke_result_t<F&>>)
                return kinds_.PlainTasks;
            else
                return kinds_.Plain;
        }
    }
    template <class F>
    static auto ToListener(F call) {
        return std::conditional_t<TakesContext<F>, WithContext, Plain>(std::move(call));
    }
    template <auto Method, class Owner>
    static auto ListenerOf(Owner* owner) {
        if constexpr (TakesContext<Bound<Method, Owner>>)
            return WithContext::template Of<Method>(owner);
        else
            return Plain::template Of<Method>(owner);
    }

    template <class Event, class Listener>
    void AddEqualOnce(Event& event, Listener listener) {
        if (isClosed_) return;
        event.Remove(listener);
        event.Add(std::move(listener));
    }

    // Called when the node is disposed. Removes all listeners, and accepts no new ones.
    void Close() noexcept {
        Clear();
        isClosed_ = true;
    }

    std::string event_;
    Kinds kinds_;
    bool isClosed_ = false;
};

}  // namespace Kui
