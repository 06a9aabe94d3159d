#pragma once

#include <algorithm>
#include <concepts>
#include <cstdint>
#include <string>
#include <type_traits>

namespace Varnis {

// A value kept between two bounds, such as a progress or a number of lives. Min() <= Value() <= Max() always
// holds. The Set operations and Add return whether they changed anything. Has no lock; for several threads
// see AtomicRangeValue.
template <class T>
class Range {
public:
    // The bounds may come in either order.
    Range(T value, T min, T max) { SetRange(min, max, value); }

    T Min() const noexcept { return min_; }
    T Max() const noexcept { return max_; }
    T Value() const noexcept { return value_; }

    // How far the value has come from the minimum to the maximum, 0 to 1; 1 in an empty range.
    double Rate() const noexcept {
        if (min_ == max_) return 1;
        return (static_cast<double>(value_) - static_cast<double>(min_)) /
               (static_cast<double>(max_) - static_cast<double>(min_));
    }

    // "30/100": both numbers count from the minimum.
    std::string ToString() const requires std::integral<T> {
        return std::to_string(Distance(value_)) + "/" + std::to_string(Distance(max_));
    }
    // "30%", the fraction dropped.
    std::string ToStringPercent() const requires std::integral<T> {
        if (min_ == max_) return "100%";
        const auto percent = static_cast<Wide>(Distance(value_)) * 100 / static_cast<Wide>(Distance(max_));
        return std::to_string(static_cast<int>(percent)) + "%";
    }

    // Makes the range 0 to `max` and the value 0.
    void Reset(T max) noexcept { SetRange(0, max, 0); }

    void SetRange(T min, T max, T value) noexcept {
        min_ = std::min(min, max);
        max_ = std::max(min, max);
        value_ = std::clamp(value, min_, max_);
    }

    bool SetValue(T value) noexcept { return Move(value); }
    bool Add(T add) noexcept { return Move(static_cast<Wide>(value_) + add); }

    // A minimum above the maximum is refused.
    bool SetMin(T min) noexcept {
        if (min == min_ || min > max_) return false;
        min_ = min;
        Move(value_);
        return true;
    }

    // A maximum below the minimum is refused. With autoGenValue the value keeps its proportion to the
    // maximum: 50 of 100 becomes 100 of 200. If the old maximum is 0, the value stays.
    bool SetMax(T max, bool autoGenValue = false) noexcept {
        if (max == max_ || max < min_) return false;
        Wide value = value_;
        if (autoGenValue && max_ != 0) value += (static_cast<Wide>(max) - max_) * value_ / max_;
        max_ = max;
        Move(value);
        return true;
    }

private:
    // Holds every sum and product of two values.
    using Wide = std::conditional_t<std::integral<T>, __int128, T>;

    std::uint64_t Distance(T value) const noexcept {
        return static_cast<std::uint64_t>(value) - static_cast<std::uint64_t>(min_);
    }

    bool Move(Wide target) noexcept {
        const T value = static_cast<T>(std::clamp<Wide>(target, min_, max_));
        if (value == value_) return false;
        value_ = value;
        return true;
    }

    T min_ = 0;
    T max_ = 0;
    T value_ = 0;
};

using RangeValue = Range<std::int32_t>;
using RangeValueF = Range<float>;

}  // namespace Varnis
