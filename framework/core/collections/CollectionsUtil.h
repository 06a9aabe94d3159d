#pragma once

#include <functional>
#include <map>
#include <type_traits>
#include <utility>

#include "framework/core/base/Exceptions.h"
#include "framework/core/collections/AnyCollection.h"
#include "framework/core/collections/Elements.h"
#include "framework/core/collections/HashMap.h"
#include "framework/core/collections/IHashMap.h"
#include "framework/core/collections/Ordering.h"

// Helpers for all kinds of maps. For maps whose types are not known see ConvertUntyped.h, for the ends of a
// value-sorted map TieGroups.h.
namespace Varnis::CollectionsUtil {

// The stored value, or the one that `create` makes of the key, which is then added. The result is a copy, not
// a reference into the map.
template <IHashMap Map, class Create>
typename Map::ValueType GetOrAdd(Map& map, KeyArgument<typename Map::KeyType> key, Create&& create) {
    auto value = typename Map::ValueType();
    map.TryGetOrCreate(key, value, std::forward<Create>(create));
    return value;
}

// Like GetOrAdd, with a default value or, in a map of Refs, a new object.
template <IHashMap Map>
typename Map::ValueType GetOrNew(Map& map, KeyArgument<typename Map::KeyType> key) {
    return GetOrAdd(map, key, [](const auto&) { return MakeNew<typename Map::ValueType>(); });
}

// A new map of converted keys and values. Two keys that become one raise DuplicateKeyException.
template <class Map, class ConvertKey, class ConvertValue>
auto ConvertAll(const Map& map, ConvertKey c1, ConvertValue c2) {
    using K = std::remove_cvref_t<std::invoke_result_t<ConvertKey&, const typename Map::KeyType&>>;
    using V = std::remove_cvref_t<std::invoke_result_t<ConvertValue&, const typename Map::ValueType&>>;
    HashMap<K, V> converted;
    for (const auto& [key, value] : map) {
        K convertedKey = c1(key);
        converted.Add(std::move(convertedKey), c2(value));
    }
    return converted;
}

// A map in the order of its keys.
template <class K, class V>
using SortedMap = std::map<K, V, std::function<bool(const K&, const K&)>>;

// A copy of `map` in the default order of its keys, or in that of a comparison. Two keys that the comparison
// finds equal raise DuplicateKeyException.
template <class Map, class Compare = DefaultOrder>
SortedMap<typename Map::KeyType, typename Map::ValueType> ToSorted(const Map& map, Compare compare = {}) {
    using K = typename Map::KeyType;
    SortedMap<K, typename Map::ValueType> sorted(
        [compare = std::move(compare)](const K& a, const K& b) { return Before(compare)(a, b); });
    for (const auto& [key, value] : map)
        if (!sorted.emplace(key, value).second) throw DuplicateKeyException();
    return sorted;
}

// Calls the action with each element, then clears the collection. If the action throws, all elements stay.
template <class Collection, class Action>
void RunAndClear(Collection& list, Action action) {
    for (auto&& element : list) action(element);
    ClearAll(list);
}

}  // namespace Varnis::CollectionsUtil
