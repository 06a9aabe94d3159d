#pragma once

#include <string>

#include "framework/core/types/TypeInfo.h"

namespace Varnis {

// Objects with a text of their own, which Value::ToString gives.
class ITextual {
public:
    virtual ~ITextual() = default;
    virtual std::string ToString() const = 0;
};

}  // namespace Varnis

DESCRIBE_TYPE(Varnis::ITextual);
