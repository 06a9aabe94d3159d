#pragma once

#include <cmath>
#include <concepts>
#include <cstdint>
#include <functional>
#include <string>

#include "framework/core/types/Value.h"
#include "framework/data/value/Formula.schema.h"

// Applies the operators of formulas in data. Nothing that they calculate is an error: integers wrap, and
// divided by 0 they give 0. An operator that has no name raises an Exception.
namespace Varnis::FormulaHelper {

using namespace Formula;

// Null equals only null.
bool Compare(const Value& a, ObjectComparisonOP op, const Value& b);
// A template, so that nothing else becomes a truth value on its way.
template <std::same_as<bool> T>
bool Compare(T a, ObjectComparisonOP op, T b) {
    return Compare(Value(a), op, Value(b));
}

namespace Detail {

[[noreturn]] void ThrowUnknown(const Value& op);

// Whether the comparison of two values, negative, 0 or positive, is what the operator asks for.
bool Holds(int order, NumericComparisonOP op);

}  // namespace Detail

// Not-a-number is below every other number and equals itself.
template <std::totally_ordered T>
bool Compare(const T& a, NumericComparisonOP op, const T& b) {
    int order = a < b ? -1 : b < a ? 1 : 0;
    if constexpr (std::floating_point<T>) {
        if (std::isnan(a) || std::isnan(b)) order = std::isnan(b) - std::isnan(a);
    }
    return Detail::Holds(order, op);
}

bool Calculate(bool a, BooleanOP op, bool b);
// Calls `b` only when the answer depends on it.
bool Calculate(const std::function<bool()>& a, BooleanOP op, const std::function<bool()>& b);
std::int32_t Calculate(std::int32_t a, NumericOP op, std::int32_t b);
float Calculate(float a, NumericOP op, float b);

// What a person reads in its place; " nop " for an operator that has no name.
std::string ToString(NumericComparisonOP op);
std::string ToString(ObjectComparisonOP op);
std::string ToString(BooleanOP op);
std::string ToString(NumericOP op);
// The same for a boxed operator of any of these kinds.
std::string CaptionOf(const Value& op);

}  // namespace Varnis::FormulaHelper
