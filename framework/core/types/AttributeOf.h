#pragma once

#include <string>
#include <typeinfo>

#include "framework/core/base/Symbols.h"
#include "framework/core/types/TypeInfo.h"

namespace Varnis {

// Base of marks (attributes of types and members). It provides the type description, so a mark is complete
// with
//
//     class NotNullAttribute : public AttributeOf<NotNullAttribute> {};
template <class Self>
class AttributeOf : public Attribute {
public:
    using AttributeType = Self;
    const TypeInfo& GetType() const override { return TypeOf<Self>(); }
};

template <class T>
requires requires {
    typename T::AttributeType;
}
struct TypeEntry<T> {
    static const TypeInfo& Get() {
        static const auto& name = *new std::string(FullNameOf(typeid(T)));
        static const auto& type = *new TypeInfo({.FullName = name});
        return type;
    }
};

}  // namespace Varnis
