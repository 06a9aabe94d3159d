#pragma once

#include "framework/core/collections/ArrayList.h"
#include "framework/core/collections/ValueSortedMap.h"
#include "framework/core/util/Random.h"
#include "framework/core/util/RandomChoice.h"

// The values that compare equal to the first or to the last one of a ValueSortedMap. All functions return
// false for an empty map.
namespace Varnis::CollectionsUtil {

// Appends these values to `first`, in the order of the map.
template <class K, class V>
bool TryGetFirstList(const ValueSortedMap<K, V>& map, ArrayList<V>& first) {
    const auto values = map.ToSortedArray();
    for (auto v = values.begin(); v != values.end() && map.Compare(values.front(), *v) == 0; ++v)
        first.Add(*v);
    return !values.empty();
}

// Appends these values to `last`, in reverse order.
template <class K, class V>
bool TryGetLastList(const ValueSortedMap<K, V>& map, ArrayList<V>& last) {
    const auto values = map.ToSortedArray();
    for (auto v = values.rbegin(); v != values.rend() && map.Compare(values.back(), *v) == 0; ++v)
        last.Add(*v);
    return !values.empty();
}

// A random one of these values; V's default for an empty map.
template <class K, class V>
bool TryGetRandomFirst(const ValueSortedMap<K, V>& map, Random& random, V& first) {
    ArrayList<V> tied;
    const bool found = TryGetFirstList(map, tied);
    first = CUtils::GetRandomInArray(random, tied);
    return found;
}
template <class K, class V>
bool TryGetRandomLast(const ValueSortedMap<K, V>& map, Random& random, V& last) {
    ArrayList<V> tied;
    const bool found = TryGetLastList(map, tied);
    last = CUtils::GetRandomInArray(random, tied);
    return found;
}

}  // namespace Varnis::CollectionsUtil
