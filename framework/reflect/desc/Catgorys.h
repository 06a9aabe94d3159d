#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "framework/core/collections/HashMap.h"
#include "framework/reflect/desc/TypeDescAttribute.h"

namespace Varnis {

// The concrete classes derived from a base type, grouped by the category of their captions. Classes without a
// caption are left out.
class Catgorys {
public:
    explicit Catgorys(const TypeInfo& baseType);

    // Made once for each type. Not safe for several threads.
    static const Catgorys& GetCatgory(const TypeInfo& baseType);

    const TypeInfo& BaseType() const { return baseType_; }

    // In the order in which the categories were first found.
    std::vector<std::string> CatgoryNames() const;
    // Null for an unknown category.
    const std::vector<TypeDescAttribute>* GetCatgoryTypes(std::string_view name) const;
    const TypeDescAttribute* GetTypeDescAttribute(const TypeInfo& type) const;

private:
    const TypeInfo& baseType_;
    HashMap<Text, std::vector<TypeDescAttribute>> catgorys_;
};

}  // namespace Varnis
