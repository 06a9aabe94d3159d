#pragma once

#include <string_view>

#include "framework/data/lua/ILuaSystem.h"

namespace Varnis {

// Reads a chunk of Lua that is nothing but data: a table constructor with constants and further constructors,
// returned directly or through a local variable. The table has its rows in the order of the text, which Lua
// forgets, and holds exactly what running the chunk would give, every number as a double.
//
// Null for every other chunk, broken ones among them, and for the rare table that has a key twice. Those are
// for the interpreter. `system` makes its own table of this one when somebody asks for the InnerTable or
// changes something.
Ref<ILuaTable> ReadSheet(std::string_view code, const Ref<ILuaSystem>& system);

}  // namespace Varnis
