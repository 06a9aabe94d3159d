#pragma once

#include <functional>
#include <string_view>
#include <type_traits>
#include <utility>

#include "framework/core/util/TextOrder.h"

namespace Varnis {

// Negative when a is the smaller one, 0 when they rank alike, positive when a is the larger one.
template <class T>
using Comparison = std::function<int(const T& a, const T& b)>;

// "a comes before b" for the standard algorithms, out of either kind of comparison: one that gives a signed
// number or one that itself says whether a comes before b.
template <class Compare>
auto Before(Compare& compare) {
    return [&compare](const auto& a, const auto& b) -> bool {
        if constexpr (std::is_same_v<decltype(compare(a, b)), bool>) {
            return compare(a, b);
        } else {
            return compare(a, b) < 0;
        }
    };
}

// A comparison that can be stored, made from either kind that Before takes.
template <class T, class Compare>
Comparison<T> ToComparison(Compare compare) {
    if constexpr (std::is_invocable_v<Compare&, const T&, const T&>) {
        if constexpr (std::is_same_v<std::invoke_result_t<Compare&, const T&, const T&>, bool>) {
            return [compare = std::move(compare)](const T& a, const T& b) {
                return compare(a, b) ? -1 : static_cast<int>(compare(b, a));
            };
        }
    }
    return Comparison<T>(std::move(compare));
}

// The order when no comparison is given: that of `<`, for texts that of CompareText.
struct DefaultOrder {
    template <class T>
    int operator()(const T& a, const T& b) const {
        if constexpr (std::is_convertible_v<const T&, std::string_view>) {
            return CompareText(a, b);
        } else {
            return a < b ? -1 : static_cast<int>(b < a);
        }
    }
};

}  // namespace Varnis
