#pragma once

#include <string>

#include "framework/core/base/Text.h"
#include "framework/core/types/TypeInfo.h"
#include "framework/core/types/Value.h"

namespace Varnis {

// The caption of a type, a field or a member of an enumeration, for tools and reports.
class DescAttribute : public Attribute, public ITextual {
public:
    DescAttribute() : Detail("") {}
    // For the captions in schemas, of which there are thousands.
    DescAttribute(const char* desc, const char* category = "");
    explicit DescAttribute(Text desc, Text category = "", bool editable = true, Text detail = nullptr)
        : Desc(std::move(desc)),
          Category(std::move(category)),
          Editable(editable),
          Detail(std::move(detail)) {}

    const TypeInfo& GetType() const override;
    std::string ToString() const override { return Desc.Str(); }

    Text Desc = "";
    Text Category = "";
    bool Editable = true;
    Text Detail;
};

}  // namespace Varnis

DESCRIBE_TYPE(Varnis::DescAttribute);
