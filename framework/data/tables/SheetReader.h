#pragma once

#include <string_view>

#include "framework/data/lua/ILuaSystem.h"

namespace Varnis {

// Reads a chunk of Lua that is nothing but data: a table constructor with constants and further constructors,
// returned directly or through a local variable. The result holds exactly what running the chunk would give,
// every number as a double. Unlike a table of the interpreter, it keeps its rows in the order of the text.
//
// Null for every other chunk, for one with errors, and for a table that has a key twice: the interpreter has
// to run those. If somebody asks for the InnerTable or changes something, `system` makes a table of its own
// from the result.
Ref<ILuaTable> ReadSheet(std::string_view code, const Ref<ILuaSystem>& system);

}  // namespace Varnis
