#pragma once

#include <concepts>
#include <cstdint>
#include <limits>

#include "base/geometry/numbers/Numbers.h"

namespace Varnis {

// A decimal number with five digits after the point, held as a count of 1/100000. It can be multiplied and
// divided; to add or compare, use `value`.
struct ffloat {
    static constexpr std::int64_t SPLIT_LONG = 100000;
    static constexpr std::int32_t SPLIT_INT = 100000;
    static constexpr float SPLIT_FLOAT = 100000.0f;
    static constexpr double SPLIT_DOUBLE = 100000.0;
    static constexpr std::int64_t MaxValue = std::numeric_limits<std::int64_t>::max();
    static constexpr std::int64_t MinValue = std::numeric_limits<std::int64_t>::min();

    std::int64_t value = 0;

    constexpr ffloat() = default;
    // Digits after the fifth decimal are dropped.
    constexpr ffloat(std::integral auto number) : value(Parse(number)) {}
    constexpr ffloat(std::floating_point auto number) : value(Parse(number)) {}

    // The `value` of a number.
    static constexpr std::int64_t Parse(std::integral auto number) {
        return static_cast<std::int64_t>(number) * SPLIT_LONG;
    }
    static constexpr std::int64_t Parse(std::floating_point auto number) {
        return TruncateTo<std::int64_t>(static_cast<double>(number) * SPLIT_DOUBLE);
    }

    static constexpr double ToDouble(ffloat number) {
        return static_cast<double>(number.value) / SPLIT_DOUBLE;
    }
    static constexpr float ToFloat(ffloat number) { return static_cast<float>(ToDouble(number)); }
    // Integers drop the fraction.
    static constexpr std::int64_t ToInt64(ffloat number) { return number.value / SPLIT_LONG; }
    static constexpr std::int32_t ToInt32(ffloat number) {
        return static_cast<std::int32_t>(ToInt64(number));
    }
    explicit constexpr operator double() const { return ToDouble(*this); }
    explicit constexpr operator float() const { return ToFloat(*this); }
    explicit constexpr operator std::int64_t() const { return ToInt64(*this); }
    explicit constexpr operator std::int32_t() const { return ToInt32(*this); }

    // The product of both values must fit into 64 bits.
    friend constexpr ffloat operator*(ffloat x, ffloat y) {
        return FromValue(x.value * y.value / SPLIT_LONG);
    }
    // Anything divided by 0 is 0.
    friend constexpr ffloat operator/(ffloat x, ffloat y) {
        return FromValue(Divide(x.value * SPLIT_LONG, y.value));
    }

private:
    static constexpr ffloat FromValue(std::int64_t value) {
        ffloat result;
        result.value = value;
        return result;
    }
};

}  // namespace Varnis
