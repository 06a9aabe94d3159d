#pragma once

#include <cmath>
#include <concepts>
#include <cstdint>
#include <functional>
#include <string>

#include "framework/core/types/Value.h"
#include "framework/data/value/Formula.schema.h"

// Applies the operators of formulas in data. A calculation never fails: integers wrap around, and an integer
// divided by 0 gives 0. Only an operator without a name raises an Exception.
namespace Varnis::FormulaHelper {

using namespace Formula;

// Null equals only null.
bool Compare(const Value& a, ObjectComparisonOP op, const Value& b);
// A template for exactly bool, so that no other type is converted to a truth value.
template <std::same_as<bool> T>
bool Compare(T a, ObjectComparisonOP op, T b) {
    return Compare(Value(a), op, Value(b));
}

namespace Detail {

[[noreturn]] void ThrowUnknown(const Value& op);

// Whether the operator accepts `order`, which is negative, 0 or positive for "less", "equal" and "greater".
bool Holds(int order, NumericComparisonOP op);

}  // namespace Detail

// Not-a-number counts as less than every other number, and as equal to itself.
template <std::totally_ordered T>
bool Compare(const T& a, NumericComparisonOP op, const T& b) {
    int order = a < b ? -1 : b < a ? 1 : 0;
    if constexpr (std::floating_point<T>) {
        if (std::isnan(a) || std::isnan(b)) order = std::isnan(b) - std::isnan(a);
    }
    return Detail::Holds(order, op);
}

bool Calculate(bool a, BooleanOP op, bool b);
// Calls `b` only when the result depends on it.
bool Calculate(const std::function<bool()>& a, BooleanOP op, const std::function<bool()>& b);
std::int32_t Calculate(std::int32_t a, NumericOP op, std::int32_t b);
float Calculate(float a, NumericOP op, float b);

// The operator as people read it; " nop " for an operator that has no name.
std::string ToString(NumericComparisonOP op);
std::string ToString(ObjectComparisonOP op);
std::string ToString(BooleanOP op);
std::string ToString(NumericOP op);
// The same for an operator of any of these types in a Value.
std::string CaptionOf(const Value& op);

}  // namespace Varnis::FormulaHelper
