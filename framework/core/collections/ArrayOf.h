#pragma once

#include <algorithm>
#include <initializer_list>
#include <ranges>
#include <span>

#include "framework/core/base/Ref.h"
#include "framework/core/collections/ArrayND.h"

namespace Varnis {

// A new array with the elements of any other collection, in its order.
template <std::ranges::sized_range Elements>
auto ArrayOf(const Elements& elements) {
    auto array =
        MakeRef<Array<std::ranges::range_value_t<Elements>>>(static_cast<int>(std::ranges::size(elements)));
    std::ranges::copy(elements, array->begin());
    return array;
}
template <class T>
Ref<Array<T>> ArrayOf(std::initializer_list<T> elements) {
    return ArrayOf(std::span(elements.begin(), elements.size()));
}

}  // namespace Varnis
