#pragma once

#include <concepts>
#include <cstddef>
#include <span>
#include <string_view>
#include <type_traits>

#include "framework/core/base/Ref.h"
#include "framework/core/base/Throw.h"

// What collections have to know about the types of their elements.
namespace Varnis {

template <class T>
concept KnowsNull = requires(const T& value) {
    { value.IsNull() } -> std::convertible_to<bool>;
};
template <class T>
concept EqualsNull = requires(const T& value) {
    { value == nullptr } -> std::convertible_to<bool>;
};

// Types with a null of their own, such as pointers, Ref, Text and Listener. A std::string is never null,
// though it can be compared with a null pointer.
template <class T>
concept Nullable = KnowsNull<T> || std::is_pointer_v<T> ||
    (EqualsNull<T> && !std::convertible_to<const T&, std::string_view>);

template <class T>
constexpr bool IsNull(const T& value) {
    if constexpr (KnowsNull<T>) {
        return value.IsNull();
    } else if constexpr (Nullable<T>) {
        return value == nullptr;
    } else {
        return false;
    }
}

template <class T>
constexpr bool IsRef = false;
template <class T>
constexpr bool IsRef<Ref<T>> = true;

// True when a collection of type Self can be made from a Source. Self itself is ruled out first: to look for
// its begin() would need complete elements, and a class may hold a map of itself.
template <class Source, class Self>
concept OtherCollection = !std::same_as<Source, Self> && requires(const Source& source) {
    source.begin();
};

// The object itself, or the one that a Ref names; null for a null Ref. For helpers that take either.
template <class T>
auto* Present(T& object) {
    if constexpr (IsRef<std::remove_const_t<T>>) {
        return object.Get();
    } else {
        return &object;
    }
}

// A new value for a place of type V: for a Ref a new object, otherwise a default value. `Made` is the type to
// create when it is not V's own.
template <class V, class Made = void>
V MakeNew() {
    if constexpr (IsRef<V>) {
        return MakeRef<std::conditional_t<std::is_void_v<Made>, typename V::Element, Made>>();
    } else {
        return std::conditional_t<std::is_void_v<Made>, V, Made>();
    }
}

// Writes the elements of any collection to `array` from `arrayIndex` on. If the array is too short, the
// elements that fit are written before IndexOutOfRangeException is raised.
template <class Range, class T>
void CopyElements(const Range& range, std::span<T> array, int arrayIndex) {
    // A negative index becomes larger than any size.
    std::size_t index = static_cast<std::size_t>(arrayIndex);
    for (const auto& element : range) {
        if (index >= array.size()) Throw<IndexOutOfRangeException>();
        array[index++] = element;
    }
}

}  // namespace Varnis
