#pragma once

#include <any>
#include <cstddef>
#include <functional>
#include <utility>

#include "base/events/Event.h"
#include "framework/core/base/Disposable.h"
#include "framework/core/collections/HashMap.h"

namespace Varnis {

// A listener with any arguments. Two are equal when the listeners that they were made from are equal.
class AnyListener {
public:
    AnyListener() = default;
    template <class... Args>
    AnyListener(const Listener<Args...>& listener) : hash_(listener.Hash()), equals_(&AreEqual<Args...>) {
        if (listener) listener_ = listener;
    }

    bool IsNull() const noexcept { return !listener_.has_value(); }
    std::size_t Hash() const noexcept { return hash_; }
    friend bool operator==(const AnyListener& a, const AnyListener& b) {
        return a.listener_.type() == b.listener_.type() &&
               (a.IsNull() || a.equals_(a.listener_, b.listener_));
    }

    // Null when the listener takes other arguments.
    template <class... Args>
    Listener<Args...> As() const {
        const auto* typed = std::any_cast<Listener<Args...>>(&listener_);
        return typed != nullptr ? *typed : Listener<Args...>();
    }

private:
    template <class... Args>
    static bool AreEqual(const std::any& a, const std::any& b) {
        return std::any_cast<Listener<Args...>>(a) == std::any_cast<Listener<Args...>>(b);
    }

    std::any listener_;
    std::size_t hash_ = 0;
    bool (*equals_)(const std::any&, const std::any&) = nullptr;
};

}  // namespace Varnis

template <>
struct std::hash<Varnis::AnyListener> {
    std::size_t operator()(const Varnis::AnyListener& listener) const noexcept { return listener.Hash(); }
};

namespace Varnis {

// Remembers which wrapper was registered in place of a listener, so that the wrapper can be removed from an
// event by the listener.
class DelegateMap : public Disposable {
public:
    // Returns `registered`. A listener that is already recorded raises DuplicateKeyException and keeps its
    // record.
    template <class... Args>
    Listener<Args...> Add(const Listener<Args...>& listener, const Listener<Args...>& registered) {
        eventMap_.Add(listener, registered);
        return registered;
    }

    // Makes, records and returns a listener that calls the given one.
    template <class Arg>
    Listener<Arg> AddWrap(const Listener<Arg>& listener) {
        return Add(listener, Listener<Arg>([listener](Arg arg) { listener(std::forward<Arg>(arg)); }));
    }

    // Removes the record and returns the listener that was registered; null when there was none.
    template <class... Args>
    Listener<Args...> Remove(const Listener<Args...>& listener) {
        return eventMap_.RemoveByKey(listener).template As<Args...>();
    }

protected:
    void Disposing() override { eventMap_.Clear(); }

private:
    HashMap<AnyListener, AnyListener> eventMap_;
};

}  // namespace Varnis
