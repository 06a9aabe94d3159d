#pragma once

#include "framework/core/base/Exceptions.h"
#include "framework/core/collections/Elements.h"
#include "framework/core/types/TypeInfo.h"

namespace Varnis {

// Objects that can copy themselves even if only their base class is known. Another class can simply have a
// Clone() that returns a Ref to its own type; TryClone takes both.
class ICloneable {
public:
    virtual ~ICloneable() = default;
    virtual Ref<Object> Clone() const = 0;
};

namespace CUtils {

// A copy that shares nothing which its source could change: a clone of an object, a plain copy of a value.
// Null stays null. An object that cannot be cloned raises InvalidCastException.
template <class T>
T TryClone(const T& src) {
    if constexpr (!IsRef<T>) {
        return src;
    } else if constexpr (requires { src->Clone(); }) {
        return src != nullptr ? src->Clone().template Cast<typename T::Element>() : nullptr;
    } else {
        if (src == nullptr) return nullptr;
        const auto* cloneable = dynamic_cast<const ICloneable*>(src.Get());
        if (cloneable == nullptr) throw InvalidCastException();
        return cloneable->Clone().template Cast<typename T::Element>();
    }
}

}  // namespace CUtils

}  // namespace Varnis

DESCRIBE_TYPE(Varnis::ICloneable);
