#pragma once

#include <string>

#include "framework/core/base/Text.h"
#include "framework/core/types/AttributeOf.h"
#include "framework/core/types/ITextual.h"

namespace Varnis {

// The caption of a type, a field or a member of an enumeration, for tools and reports.
class DescAttribute : public AttributeOf<DescAttribute>, public ITextual {
public:
    DescAttribute() : Detail("") {}
    explicit DescAttribute(Text desc, Text category = "", bool editable = true, Text detail = nullptr)
        : Desc(std::move(desc)),
          Category(std::move(category)),
          Editable(editable),
          Detail(std::move(detail)) {}

    // The caption of a field, a property or a method; its name when it has none.
    static Text GetDesc(const MemberInfo& member);

    std::string ToString() const override { return Desc.Str(); }

    Text Desc = "";
    Text Category = "";
    bool Editable = true;
    Text Detail;
};

}  // namespace Varnis
