#pragma once

#include <algorithm>
#include <iterator>
#include <type_traits>
#include <utility>

#include "framework/core/base/Exceptions.h"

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

template <class List>
void RemoveAt(List& list, int index) {
    if constexpr (requires { list.RemoveAt(index); }) {
        list.RemoveAt(index);
    } else {
        if (index < 0 || index >= CountOf(list)) throw IndexOutOfRangeException();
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

// Collections with places that have an index.
template <class Collection>
concept Indexed = requires(Collection& collection, int index) {
    collection[index];
}
&&!requires {
    typename Collection::KeyType;
}
&&!requires {
    typename Collection::key_type;
};

// The type of the elements; for a map a pair of key and value.
template <class Collection>
using ElementOf = std::iter_value_t<decltype(std::begin(std::declval<const Collection&>()))>;

}  // namespace Varnis
