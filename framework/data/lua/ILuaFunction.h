#pragma once

#include <vector>

#include "framework/data/lua/ILuaObject.h"

namespace Varnis {

class ILuaFunction : public ILuaObject {
public:
    const TypeInfo& GetType() const override;

    // The first result, as an inner object of the system. Errors in the function reach the caller.
    virtual Value Call(const std::vector<Value>& arguments) = 0;

    // The function itself, as its system's functions take it.
    virtual Value InnerFunction() const = 0;
};

}  // namespace Varnis

DESCRIBE_TYPE(Varnis::ILuaFunction);
