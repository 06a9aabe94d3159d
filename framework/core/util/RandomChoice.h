#pragma once

#include <algorithm>
#include <iterator>
#include <optional>
#include <utility>
#include <vector>

#include "framework/core/collections/AnyCollection.h"
#include "framework/core/types/TypeInfo.h"
#include "framework/core/util/Random.h"

// Random choice and order, for everything but the battle simulation. Each function draws from the generator
// that it is given.
namespace Varnis::CUtils {

// Uniform in [0, 1).
inline float NextFloat(Varnis::Random& random) {
    return static_cast<float>(random.Next(1 << 24)) * 0x1p-24f;
}

// True in `percent` of 100 cases.
inline bool RandomPercent(Varnis::Random& random, double percent) {
    return random.NextDouble() * 100 < percent;
}

// Between value * (1 + factor / 2) and value * (1 + factor * 3 / 2); `value` itself when the factor is 0.
inline float RandomFactor(Varnis::Random& random, float value, float factor) {
    if (factor == 0) return value;
    return value + value * (factor * NextFloat(random) + factor * 0.5f);
}

// A random element; the default value when there is none.
template <class Collection>
ElementOf<Collection> GetRandomInArray(Varnis::Random& random, const Collection& list) {
    const int count = CountOf(list);
    if (count == 0) return ElementOf<Collection>();
    return *std::next(list.begin(), random.Next(count));
}

// `count` random elements, perhaps with repetitions; none for an empty list. With as many weights as
// elements, each element is drawn in proportion to its weight, and one of weight 0 never. Weights are ignored
// when their number differs or their sum is below 1. Without a generator a new one is made, seeded by the
// time.
template <class List>
std::vector<ElementOf<List>> GetRandomInList(const List& arr, int count,
                                             const std::vector<int>* weight = nullptr,
                                             Varnis::Random* ran = nullptr) {
    std::vector<ElementOf<List>> chosen;
    if (CountOf(arr) == 0) return chosen;

    int total = 0;
    std::vector<int> totals;
    if (weight != nullptr && CountOf(*weight) == CountOf(arr)) {
        for (const int share : *weight) {
            total += share;
            totals.push_back(share != 0 ? total : 0);
        }
    }
    std::optional<Varnis::Random> own;
    Varnis::Random& random = ran != nullptr ? *ran : own.emplace();
    for (int i = 0; i < count; ++i) {
        if (total < 1) {
            chosen.push_back(GetRandomInArray(random, arr));
        } else {
            const int draw = random.Next(total);
            const auto found =
                std::find_if(totals.begin(), totals.end(), [&](int sum) { return sum > draw; });
            chosen.push_back(*std::next(arr.begin(), found - totals.begin()));
        }
    }
    return chosen;
}
// One element, chosen in the same way; the default value for an empty list.
template <class List>
ElementOf<List> GetRandomInList(const List& arr, const std::vector<int>* weight = nullptr,
                                Varnis::Random* random = nullptr) {
    const std::vector<ElementOf<List>> chosen = GetRandomInList(arr, 1, weight, random);
    return chosen.empty() ? ElementOf<List>() : chosen.front();
}

// A random member of the enumeration; 0 when it has none.
template <class T>
T RandomEnumValue(Varnis::Random& random) {
    const auto members = TypeOf<T>().Members();
    if (members.empty()) return T();
    return static_cast<T>(members[random.Next(static_cast<int>(members.size()))].Number);
}

// Swaps each element, from the last to the first, with one at any place of the list. Not every order is
// equally likely.
template <class List>
void RandomList(Varnis::Random& random, List& src) {
    for (int i = CountOf(src) - 1; i >= 0; --i) std::swap(src[i], src[random.Next(CountOf(src))]);
}
template <class Array>
void RandomArray(Varnis::Random& random, Array& src) {
    RandomList(random, src);
}

}  // namespace Varnis::CUtils
