#pragma once

#include <atomic>
#include <concepts>
#include <cstdint>
#include <mutex>
#include <string>

#include "base/geometry/numbers/Numbers.h"
#include "framework/core/base/Exceptions.h"
#include "framework/core/threading/Monitor.h"
#include "framework/core/util/NumberText.h"

namespace Varnis::Concurrent {

// A number that several threads read and change. Integers wrap on overflow. Every operation but ToString
// takes the lock, so a caller that holds Lock() can make several of them one atomic step.
template <class T>
class AtomicNumber {
public:
    explicit AtomicNumber(T value = 0) : value_(value) {}

    Monitor& Lock() const noexcept { return lock_; }

    T Value() const {
        const std::scoped_lock lock(lock_);
        return value_;
    }
    void SetValue(T value) { GetAndSet(value); }

    // These functions return the old number.
    T GetAndSet(T value) {
        const std::scoped_lock lock(lock_);
        return value_.exchange(value);
    }
    T GetAndAdd(T delta) {
        const std::scoped_lock lock(lock_);
        return value_.exchange(value_ + delta);
    }
    T GetAndIncrement() { return GetAndAdd(1); }
    T GetAndDecrement() { return GetAndAdd(-1); }

    // These functions return the new number.
    T AddAndGet(T delta) {
        const std::scoped_lock lock(lock_);
        return value_ = value_ + delta;
    }
    T IncrementAndGet() requires std::integral<T> { return AddAndGet(1); }
    T DecrementAndGet() requires std::integral<T> { return AddAndGet(-1); }

    // Replaces the number only when it equals `expect`; returns whether it did.
    bool CompareAndSet(T expect, T update) {
        const std::scoped_lock lock(lock_);
        if (value_ != expect) return false;
        value_ = update;
        return true;
    }

    // Dividing an integer by zero raises DivideByZeroException and changes nothing.
    AtomicNumber& operator+=(T operand) {
        AddAndGet(operand);
        return *this;
    }
    AtomicNumber& operator-=(T operand) {
        const std::scoped_lock lock(lock_);
        value_ = value_ - operand;
        return *this;
    }
    AtomicNumber& operator*=(T operand) {
        const std::scoped_lock lock(lock_);
        value_ = value_ * operand;
        return *this;
    }
    AtomicNumber& operator/=(T operand) {
        const std::scoped_lock lock(lock_);
        if constexpr (std::integral<T>) {
            if (operand == 0) throw DivideByZeroException();
            value_ = Divide(value_.load(), operand);
        } else {
            value_ = value_ / operand;
        }
        return *this;
    }
    AtomicNumber& operator++() { return *this += 1; }
    AtomicNumber& operator--() { return *this -= 1; }

    std::string ToString() const { return ToText(value_.load()); }

private:
    mutable Monitor lock_;
    // Atomic only for ToString, which takes no lock.
    std::atomic<T> value_;
};

using AtomicInteger = AtomicNumber<std::int32_t>;
using AtomicLong = AtomicNumber<std::int64_t>;
using AtomicUInt = AtomicNumber<std::uint32_t>;
using AtomicFloat = AtomicNumber<float>;

}  // namespace Varnis::Concurrent
