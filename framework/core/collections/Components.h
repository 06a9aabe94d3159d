#pragma once

#include <type_traits>

#include "framework/core/base/Ref.h"
#include "framework/core/collections/Elements.h"
#include "framework/core/types/TypeInfo.h"

// For collections that find their elements by class.
namespace Varnis {

// A new object, made as ReflectionUtil::CreateInstance does. A type that has no objects raises
// InvalidCastException.
Ref<Object> CreateObject(const TypeInfo& type);

// A new element for a collection of T; InvalidCastException when `type` does not fit.
template <class T>
T CreateElement(const TypeInfo& type) {
    if constexpr (IsRef<T>) {
        return CreateObject(type).template Cast<typename T::Element>();
    } else {
        if (type != TypeOf<T>()) throw InvalidCastException();
        return T();
    }
}

// The type of an element; for an object the type of its own class. Null raises NullReferenceException.
template <class T>
const TypeInfo& RuntimeTypeOf(const T& element) {
    if constexpr (IsRef<T>) {
        if constexpr (std::is_base_of_v<Object, typename T::Element>) {
            return element->GetType();
        } else {
            return element.template Cast<const Object>()->GetType();
        }
    } else if constexpr (std::is_same_v<T, Value>) {
        return element.Type();
    } else {
        return TypeOf<T>();
    }
}

// A component of class C as a list of T holds it: Ref<C> among objects, C itself among plain values.
template <class T, class C>
using ComponentOf = std::conditional_t<IsRef<T>, Ref<C>, C>;

// The element as a C; null or C's default when it is none.
template <class C, class T>
ComponentOf<T, C> AsComponent(const T& element) {
    if constexpr (IsRef<T>) {
        return element.template As<C>();
    } else {
        static_assert(std::is_same_v<T, C>, "a plain value has no type but its own");
        return element;
    }
}

}  // namespace Varnis
