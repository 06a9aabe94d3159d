#pragma once

#include <concepts>
#include <cstdint>
#include <exception>
#include <type_traits>

#include "base/events/Event.h"
#include "framework/core/base/Ref.h"
#include "framework/core/threading/Task.h"

namespace Kavra::Client {

// The four kinds of listeners: without or with an argument, and without or with a task to wait for.
using EventHandle0 = Varnis::Listener<>;
template <class T>
using EventHandle1 = Varnis::Listener<const T&>;
using EventHandleAsync0 = Varnis::Listener<Varnis::Task<>&>;
template <class T>
using EventHandleAsync1 = Varnis::Listener<const T&, Varnis::Task<>&>;

namespace Detail {

template <class Method>
struct ListeningMethod;
template <class Owner, class Result>
struct ListeningMethod<Result (Owner::*)()> {
    using Argument = void;
    static constexpr bool IsAsync = !std::is_void_v<Result>;
};
template <class Owner, class Result, class Given>
struct ListeningMethod<Result (Owner::*)(Given)> {
    using Argument = std::remove_cvref_t<Given>;
    static constexpr bool IsAsync = !std::is_void_v<Result>;
};

// Calls a method that takes an Argument. When that is a narrower class than the event's, the method does not
// hear of other objects.
template <class Argument, class T, class Call>
void PassTo(const T& args, const Call& call) {
    if constexpr (std::convertible_to<const T&, Argument>) {
        call(args);
    } else {
        const auto narrow = args.template As<typename Argument::Element>();
        if (narrow != nullptr || args == nullptr) call(narrow);
    }
}

// Logs what a listener threw.
void LogListenerFailure(const std::exception_ptr& failure);

}  // namespace Detail

// The listeners of one event that brings a T:
//
//     module.OnRoleInfoChange.Add<&Screen::OnRole>(this);  // as long as this lives
//     co_await module.OnRoleInfoChange.InvokeAsync(role);
//
// InvokeAsync with an argument reaches the listeners that take one, InvokeAsync without an argument the
// others. It first calls the listeners without a task, then those with one, and only waits for the task of
// the last listener; errors of the other tasks reach the process-wide handler. The first listener that throws
// ends the call, and the error is logged.
template <class T>
class EventHandle {
public:
    explicit EventHandle(std::int32_t id = 0) : ID(id) {}

    const std::int32_t ID;

    // The same listener may be added twice and is then called twice. Null is ignored.
    void Add(EventHandle0 listener) { AddTo(e0_, std::move(listener)); }
    void Add(EventHandle1<T> listener) { AddTo(e1_, std::move(listener)); }
    void Add(EventHandleAsync0 listener) { AddTo(eAsync0_, std::move(listener)); }
    void Add(EventHandleAsync1<T> listener) { AddTo(eAsync1_, std::move(listener)); }
    // Removes the listener that was added last among equal ones.
    void Remove(const EventHandle0& listener) { RemoveFrom(e0_, listener); }
    void Remove(const EventHandle1<T>& listener) { RemoveFrom(e1_, listener); }
    void Remove(const EventHandleAsync0& listener) { RemoveFrom(eAsync0_, listener); }
    void Remove(const EventHandleAsync1<T>& listener) { RemoveFrom(eAsync1_, listener); }
    bool Contains(const EventHandle0& listener) const { return e0_.Contains(listener); }
    bool Contains(const EventHandle1<T>& listener) const { return e1_.Contains(listener); }
    bool Contains(const EventHandleAsync0& listener) const { return eAsync0_.Contains(listener); }
    bool Contains(const EventHandleAsync1<T>& listener) const { return eAsync1_.Contains(listener); }

    // These take a method of a ListenerOwner. Its argument may be of a narrower class than T.
    template <auto Method, class Owner>
    void Add(Owner* owner) {
        Add(ListenerOf<Method>(owner));
    }
    template <auto Method, class Owner>
    void Remove(Owner* owner) {
        Remove(ListenerOf<Method>(owner));
    }
    template <auto Method, class Owner>
    bool Contains(Owner* owner) const {
        return Contains(ListenerOf<Method>(owner));
    }

    // Makes the kind of listener that fits the method.
    template <auto Method, class Owner>
    static auto ListenerOf(Owner* owner) {
        using Kind = Detail::ListeningMethod<decltype(Method)>;
        using Argument = typename Kind::Argument;
        if constexpr (std::is_void_v<Argument> && !Kind::IsAsync) {
            return EventHandle0::Of<Method>(owner);
        } else if constexpr (std::is_void_v<Argument>) {
            return EventHandleAsync0::Of<Method>(
                owner, [owner](Varnis::Task<>& task) { task = (owner->*Method)(); });
        } else if constexpr (!Kind::IsAsync) {
            return EventHandle1<T>::template Of<Method>(owner, [owner](const T& args) {
                Detail::PassTo<Argument>(args, [owner](const Argument& own) { (owner->*Method)(own); });
            });
        } else {
            return EventHandleAsync1<T>::template Of<Method>(owner, [owner](const T& args,
                                                                            Varnis::Task<>& task) {
                Detail::PassTo<Argument>(args, [&](const Argument& own) { task = (owner->*Method)(own); });
            });
        }
    }

    // True until a listener is added, and when all have been removed again. Clear does not count as removing.
    bool IsEmpty() const noexcept { return counter_ < 1; }

    void Clear() noexcept {
        e0_.Clear();
        e1_.Clear();
        eAsync0_.Clear();
        eAsync1_.Clear();
    }

    Varnis::Task<> InvokeAsync(T args) {
        try {
            e1_(args);
            Varnis::Task<> last;
            eAsync1_(args, last);
            if (last) co_await last;
        } catch (...) {
            Detail::LogListenerFailure(std::current_exception());
        }
    }
    Varnis::Task<> InvokeAsync() {
        try {
            e0_();
            Varnis::Task<> last;
            eAsync0_(last);
            if (last) co_await last;
        } catch (...) {
            Detail::LogListenerFailure(std::current_exception());
        }
    }

private:
    template <class... Args>
    void AddTo(Varnis::Event<Args...>& listeners, Varnis::Listener<Args...> listener) {
        if (!listener) return;
        listeners.Add(std::move(listener));
        ++counter_;
    }
    template <class... Args>
    void RemoveFrom(Varnis::Event<Args...>& listeners, const Varnis::Listener<Args...>& listener) {
        if (!listeners.Contains(listener)) return;
        listeners.Remove(listener);
        --counter_;
    }

    std::int32_t counter_ = 0;
    Varnis::Event<> e0_;
    Varnis::Event<const T&> e1_;
    Varnis::Event<Varnis::Task<>&> eAsync0_;
    Varnis::Event<const T&, Varnis::Task<>&> eAsync1_;
};

}  // namespace Kavra::Client
