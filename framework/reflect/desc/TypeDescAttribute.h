#pragma once

#include <string>
#include <vector>

#include "framework/core/types/Assembly.h"
#include "framework/core/types/DescAttribute.h"

namespace Varnis {

// A type with its caption, as tools list it.
class TypeDescAttribute {
public:
    explicit TypeDescAttribute(const TypeInfo& type);

    // The caption, perhaps from a base class. Null if there is none.
    const Ref<const DescAttribute>& Desc() const { return desc_; }
    const TypeInfo& DataType() const { return *type_; }

    // The caption, or else the type's name without its namespace.
    std::string ToString() const;

    // Compares the full names of the types.
    int CompareTo(const TypeDescAttribute& other) const;

    // Empty for a type without a caption.
    static Text GetDescText(const TypeInfo& type);
    static Text GetCatgoryName(const TypeInfo& type);

private:
    Ref<const DescAttribute> desc_;
    const TypeInfo* type_;
};

namespace ReflectionUtil {

// The concrete classes with a caption that can stand in a place of type `base`. With `sort` they are ordered
// by their captions, otherwise as all types are.
std::vector<TypeDescAttribute> GetNoneVirtualSubDescTypes(const TypeInfo& base, bool sort = false);
std::vector<TypeDescAttribute> GetNoneVirtualSubDescTypes(const Assembly& assembly, const TypeInfo& base,
                                                          bool sort = false);

}  // namespace ReflectionUtil

}  // namespace Varnis
