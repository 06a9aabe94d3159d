#pragma once

#include <mutex>
#include <utility>

#include "base/events/Event.h"
#include "framework/core/threading/Monitor.h"

namespace Varnis {

// A listener of changes, called with the old and the new value.
template <class T>
using StateChanged = Listener<const T&, const T&>;

// A value that announces its changes, for owners who only read it and listen.
template <class T>
class IStateReference {
public:
    virtual ~IStateReference() = default;

    // By the time of the call, Value is already the new one.
    Event<const T&, const T&> OnChanged;

    virtual T Value() const = 0;
};

// A state for one thread.
template <class T>
class State : public IStateReference<T> {
public:
    explicit State(T value) : value_(std::move(value)) {}

    T Value() const override { return value_; }

    // Replaces the value and calls the listeners. If both values are equal, it does nothing and returns
    // false.
    virtual bool Update(T value) {
        if (value_ == value) return false;
        Change(std::move(value));
        return true;
    }

    // Replaces the value only when it equals `expect`; the listeners are called even if the new one is the
    // same.
    virtual bool CompareChangeState(const T& expect, T newValue) {
        if (!(expect == value_)) return false;
        Change(std::move(newValue));
        return true;
    }

protected:
    // Returns the old value.
    virtual T Exchange(T value) { return std::exchange(value_, std::move(value)); }

private:
    void Change(T value) {
        const T old = Exchange(value);
        this->OnChanged(old, value);
    }

    T value_;
};

// A state for several threads. Changes exclude each other, and listeners run inside the change: they must not
// wait for another thread that changes the same state. Reading never waits for them.
template <class T>
class AtomicState : public State<T> {
public:
    using State<T>::State;

    T Value() const override {
        const std::scoped_lock lock(valueLock_);
        return State<T>::Value();
    }

    bool Update(T value) override {
        const std::scoped_lock lock(changeLock_);
        return State<T>::Update(std::move(value));
    }

    bool CompareChangeState(const T& expect, T newValue) override {
        const std::scoped_lock lock(changeLock_);
        return State<T>::CompareChangeState(expect, std::move(newValue));
    }

protected:
    T Exchange(T value) override {
        const std::scoped_lock lock(valueLock_);
        return State<T>::Exchange(std::move(value));
    }

private:
    Monitor changeLock_;
    mutable std::mutex valueLock_;
};

}  // namespace Varnis
