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

    // Perhaps that of a base; null when there is none.
    const Ref<const DescAttribute>& Desc() const { return desc_; }
    const TypeInfo& DataType() const { return *type_; }

    // The caption, or else the type's name without its namespace.
    std::string ToString() const;

    // By the full names of the types.
    int CompareTo(const TypeDescAttribute& other) const;

    // Empty without a caption.
    static Text GetDescText(const TypeInfo& type);
    static Text GetCatgoryName(const TypeInfo& type);

private:
    Ref<const DescAttribute> desc_;
    const TypeInfo* type_;
};

namespace ReflectionUtil {

// The concrete classes with a caption that a place of type `base` can hold, sorted by their texts or in the
// order of all types.
std::vector<TypeDescAttribute> GetNoneVirtualSubDescTypes(const TypeInfo& base, bool sort = false);
std::vector<TypeDescAttribute> GetNoneVirtualSubDescTypes(const Assembly& assembly, const TypeInfo& base,
                                                          bool sort = false);

}  // namespace ReflectionUtil

}  // namespace Varnis
