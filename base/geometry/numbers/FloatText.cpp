#include "base/geometry/numbers/FloatText.h"

#include <algorithm>
#include <cmath>
#include <concepts>
#include <cstdint>

#include "base/geometry/numbers/NumberDigits.h"

namespace Varnis {

namespace {

template <class T>
std::string FloatText(T value) {
    if (std::isnan(value)) return "NaN";
    if (std::isinf(value)) return value < 0 ? "-Infinity" : "Infinity";
    const NumberDigits digits = NumberDigits::Of(value);
    // Numbers of more digits than these are written with an exponent, unless each digit counts.
    constexpr std::int32_t usualDigits = std::same_as<T, float> ? 7 : 15;
    return digits.ToGeneralText(std::max(usualDigits, static_cast<std::int32_t>(digits.Digits.size())));
}

}  // namespace

std::string ToText(double value) {
    return FloatText(value);
}

std::string ToText(float value) {
    return FloatText(value);
}

}  // namespace Varnis
