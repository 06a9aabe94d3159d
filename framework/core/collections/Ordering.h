#pragma once

#include <type_traits>

namespace Varnis {

// "a comes before b" for the standard algorithms, out of either kind of comparison: one that gives a signed
// number (negative when a is the smaller one) or one that gives a bool.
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

}  // namespace Varnis
