#pragma once

#include <string>

namespace Varnis {

// Objects with a text of their own, which Value::ToString gives.
class ITextual {
public:
    virtual ~ITextual() = default;
    virtual std::string ToString() const = 0;
};

}  // namespace Varnis
