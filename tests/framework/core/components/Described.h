#pragma once

#include <type_traits>
#include <utility>

#include "framework/core/types/Value.h"

namespace Varnis {

// Base of the component classes of tests. It describes such a class by its static members: FullName and, if
// it has them, Interfaces and Attributes.
template <class Self, class BaseClass>
class Described : public BaseClass {
public:
    using DescribedBase = BaseClass;
    using BaseClass::BaseClass;
    const TypeInfo& GetType() const override { return TypeOf<Self>(); }
};

template <class T>
requires requires {
    T::FullName;
}
struct TypeEntry<T> {
    static const TypeInfo& Get() {
        static const auto& type = *new TypeInfo(Describe());
        return type;
    }

private:
    static TypeInfo::Description Describe() {
        TypeInfo::Description facts{.FullName = T::FullName};
        if constexpr (requires { &TypeEntry<typename T::DescribedBase>::Get; })
            facts.Base = &TypeOf<typename T::DescribedBase>;
        if constexpr (requires { T::Interfaces; }) facts.Interfaces = T::Interfaces;
        if constexpr (requires { T::Attributes; }) facts.Attributes = T::Attributes;
        if constexpr (std::is_default_constructible_v<T>) facts.Create = [] { return Value(MakeRef<T>()); };
        return facts;
    }
};

}  // namespace Varnis
