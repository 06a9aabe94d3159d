#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "framework/core/collections/HashMap.h"
#include "framework/reflect/desc/TypeDescAttribute.h"

namespace Varnis {

// The concrete classes below a base type by the category of their captions. Classes without a caption are in
// none.
class Catgorys {
public:
    explicit Catgorys(const TypeInfo& baseType);

    // Made once for each type, on one thread.
    static const Catgorys& GetCatgory(const TypeInfo& baseType);

    const TypeInfo& BaseType() const { return baseType_; }

    // In the order in which the categories came up.
    std::vector<std::string> CatgoryNames() const;
    // Null for a category that there is not.
    const std::vector<TypeDescAttribute>* GetCatgoryTypes(std::string_view name) const;
    const TypeDescAttribute* GetTypeDescAttribute(const TypeInfo& type) const;

private:
    const TypeInfo& baseType_;
    HashMap<Text, std::vector<TypeDescAttribute>> catgorys_;
};

}  // namespace Varnis
