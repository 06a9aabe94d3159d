#pragma once

#include <vector>

#include "framework/data/lua/ILuaObject.h"

namespace Varnis {

class ILuaFunction : public ILuaObject {
public:
    const TypeInfo& GetType() const override;

    // Gives the first result as an inner object of the system (see ILuaSystem). Errors in the function reach
    // the caller.
    virtual Value Call(const std::vector<Value>& arguments) = 0;

    // The function as an inner object of its system.
    virtual Value InnerFunction() const = 0;
};

}  // namespace Varnis

DESCRIBE_TYPE(Varnis::ILuaFunction);
