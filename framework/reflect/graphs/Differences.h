#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "framework/core/types/Value.h"

// Compares two graphs of objects value by value. Losses.h has the differences that are expected.
namespace Varnis {

enum class DifferenceKind : std::uint8_t {
    Value,
    Order,  // two maps have the same entries in another order
};

struct Difference {
    DifferenceKind Kind;
    std::string Path;  // "guests[1].name"
    Value Written;
    Value Read;
};

struct GraphComparison {
    int Compared = 0;  // how many values, objects and collections were compared
    std::vector<Difference> Differences;
};

GraphComparison CompareGraphs(const Value& written, const Value& read);

// The values that `value` holds directly.
std::vector<Value> PartsOf(const Value& value);

}  // namespace Varnis
