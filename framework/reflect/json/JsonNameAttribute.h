#pragma once

#include <utility>

#include "framework/core/base/Text.h"
#include "framework/core/types/AttributeOf.h"

namespace Varnis {

// The key under which other programs keep the member in JSON.
class JsonNameAttribute : public AttributeOf<JsonNameAttribute> {
public:
    explicit JsonNameAttribute(Text name) : Name(std::move(name)) {}

    const Text Name;
};

}  // namespace Varnis
