#pragma once

#include <concepts>

namespace Varnis {

// What HashMap, ListDictionary and ValueSortedMap offer beyond a plain dictionary. HashMap.h says what each
// operation does.
template <class M>
concept IHashMap = requires(M& map, const M& constant, const typename M::KeyType& key,
                            typename M::ValueType& value,
                            typename M::ValueType (*create)(const typename M::KeyType&)) {
    { constant.Get(key) } -> std::same_as<typename M::ValueType>;
    map.Put(key, value);
    { map.TryAddOrUpdate(key, value) } -> std::same_as<bool>;
    { map.TryAdd(key, value) } -> std::same_as<bool>;
    { map.TryGetOrCreate(key, value, create) } -> std::same_as<bool>;
    { map.RemoveByKey(key) } -> std::same_as<typename M::ValueType>;
    map.PutAll(constant);
};

}  // namespace Varnis
