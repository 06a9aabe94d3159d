#pragma once

#include <concepts>
#include <mutex>
#include <string>
#include <utility>

#include "framework/core/collections/Elements.h"
#include "framework/core/threading/Monitor.h"
#include "framework/core/types/Value.h"

namespace Varnis::Concurrent {

// A value or reference that several threads read and replace. Every operation takes the lock, and the given
// callbacks run inside it: they must not wait for another thread that needs this object. A caller that holds
// Lock() can make several operations one atomic step.
template <class T>
class AtomicReference {
public:
    explicit AtomicReference(T data = T()) : data_(std::move(data)) {}

    Monitor& Lock() const noexcept { return lock_; }

    T Value() const {
        const std::scoped_lock lock(lock_);
        return data_;
    }
    void SetValue(T data) { GetAndSet(std::move(data)); }

    // Returns the previous value.
    T GetAndSet(T data) {
        const std::scoped_lock lock(lock_);
        return std::exchange(data_, std::move(data));
    }

    // Replaces the value. False when it equals `data` already; then it stays.
    bool Update(T data) { return CompareNotAndSet(data, data); }

    // The held value; an empty reference is first replaced by what `create` makes.
    template <std::invocable Create>
    T GetOrCreate(Create&& create) {
        bool exist = false;
        return GetOrCreate(exist, create);
    }
    // `exist` tells whether the value was already there.
    template <std::invocable Create>
    T GetOrCreate(bool& exist, Create&& create) {
        const std::scoped_lock lock(lock_);
        exist = !IsNull(data_);
        if (!exist) data_ = create();
        return data_;
    }

    // Replaces the value by func(value) and returns the new one.
    template <std::invocable<const T&> Func>
    T TryUpdate(Func&& func) {
        const std::scoped_lock lock(lock_);
        data_ = func(std::as_const(data_));
        return data_;
    }

    // Replaces the value when `expect` accepts it; returns whether it did. `exist` is then the old value,
    // otherwise empty.
    template <std::predicate<const T&> Expect>
    bool CompareAndSet(Expect&& expect, T& exist, T update) {
        const std::scoped_lock lock(lock_);
        const bool accepted = expect(std::as_const(data_));
        exist = accepted ? std::exchange(data_, std::move(update)) : T();
        return accepted;
    }
    template <std::predicate<const T&> Expect>
    bool CompareAndSet(Expect&& expect, T update) {
        T exist{};
        return CompareAndSet(expect, exist, std::move(update));
    }
    // Replaces the value when it equals `expect`.
    bool CompareAndSet(const T& expect, T update) {
        return CompareAndSet([&](const T& held) { return expect == held; }, std::move(update));
    }
    // Replaces the value when it does not equal `expect`.
    bool CompareNotAndSet(const T& expect, T update) {
        return CompareAndSet([&](const T& held) { return !(expect == held); }, std::move(update));
    }

    // Empty for an empty reference.
    std::string ToString() const { return Varnis::Value(Value()).ToString(); }

private:
    mutable Monitor lock_;
    T data_;
};

}  // namespace Varnis::Concurrent
