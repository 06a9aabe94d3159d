#pragma once

#include <cstddef>
#include <iterator>
#include <type_traits>
#include <utility>

// One way to speak to the house's collections and to the standard ones, for helpers that take either.
namespace Varnis {

template <class Collection>
int CountOf(const Collection& collection) {
    if constexpr (requires { collection.Count(); }) {
        return collection.Count();
    } else {
        return static_cast<int>(std::size(collection));
    }
}

// Appends; a queue takes the element at its back, a set in its place.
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

template <class Collection>
void ClearAll(Collection& collection) {
    if constexpr (requires { collection.Clear(); }) {
        collection.Clear();
    } else {
        collection.clear();
    }
}

// The type of the elements; for a map a pair of key and value.
template <class Collection>
using ElementOf = std::iter_value_t<decltype(std::begin(std::declval<const Collection&>()))>;

}  // namespace Varnis
