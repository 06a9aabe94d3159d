#pragma once

#include <atomic>
#include <cstdint>
#include <mutex>
#include <string>

#include "framework/core/threading/Monitor.h"
#include "framework/core/util/Range.h"

namespace Varnis::Concurrent {

// A Range that several threads read and change. Changes take the holder's lock; reading takes none and may
// see one bound from before a change and the other from after it.
template <class T>
class AtomicRange {
public:
    AtomicRange(T value, T min, T max) { Store(Range<T>(value, min, max)); }

    Monitor& Lock() const noexcept { return lock_; }

    T Min() const noexcept { return min_; }
    T Max() const noexcept { return max_; }
    T Value() const noexcept { return value_; }
    double Rate() const noexcept { return Load().Rate(); }
    std::string ToString() const requires std::integral<T> { return Load().ToString(); }
    std::string ToStringPercent() const requires std::integral<T> { return Load().ToStringPercent(); }

    void Reset(T max) { SetRange(0, max, 0); }
    void SetRange(T min, T max, T value) {
        Change([&](Range<T>& range) {
            range.SetRange(min, max, value);
            return true;
        });
    }
    bool SetMin(T min) {
        return Change([&](Range<T>& range) { return range.SetMin(min); });
    }
    bool SetMax(T max, bool autoGenValue = false) {
        return Change([&](Range<T>& range) { return range.SetMax(max, autoGenValue); });
    }
    bool SetValue(T value) {
        return Change([&](Range<T>& range) { return range.SetValue(value); });
    }
    bool Add(T add) {
        return Change([&](Range<T>& range) { return range.Add(add); });
    }

private:
    Range<T> Load() const noexcept { return Range<T>(value_, min_, max_); }
    void Store(const Range<T>& range) noexcept {
        min_ = range.Min();
        max_ = range.Max();
        value_ = range.Value();
    }

    template <class Step>
    bool Change(Step step) {
        const std::scoped_lock lock(lock_);
        Range<T> range = Load();
        const bool changed = step(range);
        if (changed) Store(range);
        return changed;
    }

    mutable Monitor lock_;
    std::atomic<T> min_;
    std::atomic<T> max_;
    std::atomic<T> value_;
};

using AtomicRangeValueF = AtomicRange<double>;

// The interface of a progress, for code that shows or changes it. Range.h says what the operations do.
class IRangeValue {
public:
    virtual ~IRangeValue() = default;

    virtual std::int64_t Min() const = 0;
    virtual std::int64_t Max() const = 0;
    virtual std::int64_t Value() const = 0;
    virtual float Rate() const = 0;

    virtual void Reset(std::int64_t max) = 0;
    virtual void SetRange(std::int64_t min, std::int64_t max, std::int64_t value) = 0;
    virtual void SetMin(std::int64_t min) = 0;
    virtual void SetMax(std::int64_t max, bool autoGenValue) = 0;
    virtual bool SetValue(std::int64_t value) = 0;
    virtual bool Add(std::int64_t add) = 0;
};

class AtomicRangeValue : public IRangeValue {
public:
    AtomicRangeValue(std::int64_t value, std::int64_t min, std::int64_t max) : range_(value, min, max) {}

    // Asks the worker whose progress this is to stop. This class does not use it itself.
    std::atomic<bool> Break{false};

    Monitor& Lock() const noexcept { return range_.Lock(); }

    std::int64_t Min() const override { return range_.Min(); }
    std::int64_t Max() const override { return range_.Max(); }
    std::int64_t Value() const override { return range_.Value(); }
    float Rate() const override { return static_cast<float>(range_.Rate()); }
    std::string ToString() const { return range_.ToString(); }
    std::string ToStringPercent() const { return range_.ToStringPercent(); }

    void Reset(std::int64_t max) override { range_.Reset(max); }
    void SetRange(std::int64_t min, std::int64_t max, std::int64_t value) override {
        range_.SetRange(min, max, value);
    }
    void SetMin(std::int64_t min) override { range_.SetMin(min); }
    void SetMax(std::int64_t max, bool autoGenValue) override { range_.SetMax(max, autoGenValue); }
    bool SetValue(std::int64_t value) override { return range_.SetValue(value); }
    bool Add(std::int64_t add) override { return range_.Add(add); }

private:
    AtomicRange<std::int64_t> range_;
};

}  // namespace Varnis::Concurrent
