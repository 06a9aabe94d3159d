#pragma once

#include <utility>

#include "framework/core/base/Text.h"
#include "framework/core/types/AttributeOf.h"

namespace Varnis {

// The key of a member in the JSON of other programs.
class JsonNameAttribute : public AttributeOf<JsonNameAttribute> {
public:
    explicit JsonNameAttribute(Text name) : Name(std::move(name)) {}

    const Text Name;
};

}  // namespace Varnis
