#pragma once

#include "framework/data/lua/ILuaTable.h"

namespace Varnis {

// An object that copies itself from and into a Lua table.
class ILuaTableConvertible {
public:
    virtual ~ILuaTableConvertible() = default;

    virtual void ReadFromLuaTable(const ILuaTable& table) = 0;
    virtual void WriteToLuaTable(ILuaTable& table) const = 0;
};

}  // namespace Varnis
