#pragma once

#include "framework/core/types/TypeInfo.h"

namespace Samples::Zone {

// A number that is the id of a template of this type.
class TemplateIDAttribute : public Varnis::Attribute {
public:
    explicit TemplateIDAttribute(const Varnis::TypeInfo& type) : TemplateType(type) {}
    const Varnis::TypeInfo& GetType() const override;

    const Varnis::TypeInfo& TemplateType;
};

}  // namespace Samples::Zone

DESCRIBE_TYPE(Samples::Zone::TemplateIDAttribute);
