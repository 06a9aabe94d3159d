#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "framework/core/types/Value.h"

// A comparison of two object graphs, value by value, and what explains their differences (Losses.h).
namespace Varnis {

enum class DifferenceKind : std::uint8_t {
    Value,
    Order,  // two maps hold the same in another order
};

struct Difference {
    DifferenceKind Kind;
    std::string Path;  // "guests[1].name"
    Value Written;
    Value Read;
};

struct GraphComparison {
    int Compared = 0;  // values, each object and collection among them
    std::vector<Difference> Differences;
};

GraphComparison CompareGraphs(const Value& written, const Value& read);

// What a value holds directly.
std::vector<Value> PartsOf(const Value& value);

}  // namespace Varnis
