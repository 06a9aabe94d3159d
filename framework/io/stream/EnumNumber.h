#pragma once

#include <type_traits>
#include <utility>

#include "framework/core/base/Exceptions.h"

namespace Varnis::IO {

// Enumerations travel as numbers of another width. A value that does not fit raises OverflowException; a
// number without a member in the enumeration is passed on as it is.

template <class Number, class T>
Number ToNumber(T value) {
    const auto number = static_cast<std::underlying_type_t<T>>(value);
    if (!std::in_range<Number>(number)) throw OverflowException();
    return static_cast<Number>(number);
}
template <class T, class Number>
T ToEnum(Number number) {
    using Underlying = std::underlying_type_t<T>;
    if (!std::in_range<Underlying>(number)) throw OverflowException();
    return static_cast<T>(static_cast<Underlying>(number));
}

}  // namespace Varnis::IO
