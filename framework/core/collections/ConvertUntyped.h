#pragma once

#include <algorithm>
#include <utility>
#include <vector>

#include "framework/core/collections/ArrayList.h"
#include "framework/core/collections/HashMap.h"
#include "framework/core/collections/Untyped.h"
#include "framework/core/types/Value.h"
#include "framework/core/util/RandomChoice.h"

// Converts collections whose types are not known into typed ones. Every element, key and value is cast: null
// stays null, another type raises InvalidCastException.

namespace Varnis::CollectionsExt {

// The first element; null when there is none.
inline Value First(const Value& list) {
    Value first;
    ForEachElement(list, [&](const Value& element) {
        first = element;
        return true;
    });
    return first;
}

template <class V>
ArrayList<V> ToGenericList(const Value& src, int capacity = 0) {
    ArrayList<V> list(std::max(capacity, 0));
    ForEachElement(src, [&](const Value& element) {
        list.Add(element.As<V>());
        return false;
    });
    return list;
}

template <class K, class V>
HashMap<K, V> ToGenericMap(const Value& src) {
    HashMap<K, V> map;
    ForEachEntry(src, [&](const Value& key, const Value& value) {
        map.Add(key.As<K>(), value.As<V>());
        return false;
    });
    return map;
}

// In the map's own order, directly on the map.
template <class Action>
void ForEachDictionary(const Value& map, Action action) {
    ForEachEntry(map, [&](const Value& key, const Value& value) {
        action(key, value);
        return false;
    });
}
// Over a copy of the entries, so that the action may change the map.
template <class Action>
void WritableForEachDictionary(const Value& map, Action action) {
    std::vector<std::pair<Value, Value>> entries;
    ForEachDictionary(map, [&](const Value& key, const Value& value) { entries.emplace_back(key, value); });
    for (const auto& [key, value] : entries) action(key, value);
}

}  // namespace Varnis::CollectionsExt

namespace Varnis::CollectionsUtil {

// Adds every entry of `add`, its key as c1(K) and its value as c2(V). Stops at the first present key with
// DuplicateKeyException; what was added before it stays.
template <class K, class V, class Map, class ConvertKey, class ConvertValue>
void ConvertAddAll(Map& map, const Value& add, ConvertKey c1, ConvertValue c2) {
    CollectionsExt::ForEachDictionary(add, [&](const Value& key, const Value& value) {
        auto convertedKey = c1(key.As<K>());
        map.Add(std::move(convertedKey), c2(value.As<V>()));
    });
}
template <class Map>
void ConvertAddAll(Map& map, const Value& add) {
    ConvertAddAll<typename Map::KeyType, typename Map::ValueType>(map, add, std::identity(), std::identity());
}

// Like ConvertAddAll, but replaces present values.
template <class K, class V, class Map, class ConvertKey, class ConvertValue>
void ConvertPutAll(Map& map, const Value& add, ConvertKey c1, ConvertValue c2) {
    CollectionsExt::ForEachDictionary(add, [&](const Value& key, const Value& value) {
        auto convertedKey = c1(key.As<K>());
        map.Put(std::move(convertedKey), c2(value.As<V>()));
    });
}
template <class Map>
void ConvertPutAll(Map& map, const Value& add) {
    ConvertPutAll<typename Map::KeyType, typename Map::ValueType>(map, add, std::identity(), std::identity());
}

}  // namespace Varnis::CollectionsUtil

namespace Varnis::CUtils {

using CollectionsExt::ToGenericList;

template <class T>
std::vector<T> ToArray(const Value& list) {
    std::vector<T> array;
    ForEachElement(list, [&](const Value& element) {
        array.push_back(element.As<T>());
        return false;
    });
    return array;
}
// The elements, boxed. One that is neither null nor an `etype` raises InvalidCastException.
std::vector<Value> ToArray(const Value& list, const TypeInfo& etype);

// A random element; null when there is none.
inline Value GetRandomInArray(Varnis::Random& random, const Value& list) {
    return GetRandomInArray(random, ToArray<Value>(list));
}

}  // namespace Varnis::CUtils
