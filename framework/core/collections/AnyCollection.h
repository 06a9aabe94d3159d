#pragma once

#include <algorithm>
#include <iterator>
#include <map>
#include <type_traits>
#include <utility>

#include "framework/core/base/Throw.h"

// The same calls for the collections of this project and the standard ones, for helpers that take either.
namespace Varnis {

// Only for collections that know their count.
template <class Collection>
auto CountOf(const Collection& collection) -> decltype(collection.Count()) {
    return collection.Count();
}
template <class Collection>
auto CountOf(const Collection& collection) -> decltype(static_cast<int>(std::size(collection))) {
    return static_cast<int>(std::size(collection));
}

// Appends the element; a set puts it in its place.
template <class Collection, class T>
void AddTo(Collection& collection, T&& element) {
    if constexpr (requires { collection.Add(std::forward<T>(element)); }) {
        collection.Add(std::forward<T>(element));
    } else if constexpr (requires { collection.push_back(std::forward<T>(element)); }) {
        collection.push_back(std::forward<T>(element));
    } else if constexpr (requires { collection.push(std::forward<T>(element)); }) {
        collection.push(std::forward<T>(element));
    } else {
        collection.insert(std::forward<T>(element));
    }
}

// Removes the first equal element; false when there is none.
template <class Collection, class T>
bool RemoveFrom(Collection& collection, const T& element) {
    if constexpr (requires { collection.Remove(element); }) {
        return collection.Remove(element);
    } else {
        const auto found = std::find(collection.begin(), collection.end(), element);
        if (found == collection.end()) return false;
        collection.erase(found);
        return true;
    }
}

// Raises IndexOutOfRangeException, since the standard collections do not check.
template <class List>
void CheckIndex(const List& list, int index) {
    if (index < 0 || index >= CountOf(list)) Throw<IndexOutOfRangeException>();
}

template <class List>
void RemoveAt(List& list, int index) {
    CheckIndex(list, index);
    if constexpr (requires { list.RemoveAt(index); }) {
        list.RemoveAt(index);
    } else {
        list.erase(list.begin() + index);
    }
}

template <class Collection>
void ClearAll(Collection& collection) {
    if constexpr (requires { collection.Clear(); }) {
        collection.Clear();
    } else {
        collection.clear();
    }
}

template <class Collection>
constexpr bool IsMap = requires {
    typename Collection::KeyType;
};
template <class K, class V, class Compare>
constexpr bool IsMap<std::map<K, V, Compare>> = true;

// Collections whose elements have an index.
template <class Collection>
concept Indexed = requires(Collection& collection, int index) {
    collection[index];
    requires !IsMap<Collection>;
};

// The type of the elements; for a map a pair of key and value.
template <class Collection>
using ElementOf = std::iter_value_t<decltype(std::begin(std::declval<const Collection&>()))>;

}  // namespace Varnis
