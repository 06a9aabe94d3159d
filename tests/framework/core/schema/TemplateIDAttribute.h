#pragma once

#include "framework/core/types/AttributeOf.h"

namespace Samples::Zone {

// Marks a number as the id of a template of this type.
class TemplateIDAttribute : public Varnis::AttributeOf<TemplateIDAttribute> {
public:
    explicit TemplateIDAttribute(const Varnis::TypeInfo& type) : TemplateType(type) {}

    const Varnis::TypeInfo& TemplateType;
};

}  // namespace Samples::Zone
