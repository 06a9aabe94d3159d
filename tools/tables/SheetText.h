#pragma once

#include <ostream>

#include "framework/data/lua/ILuaTable.h"

namespace Tools::Tables {

// The rows of a sheet in their order, by the names of their columns.

// As tables of at most that many columns of characters. Long cells are cut; the first column leads each
// table.
void PrintTable(std::ostream& output, const Varnis::ILuaTable& sheet, int width);

// As a line for each cell, so that a comparison of two versions shows what changed.
void PrintLines(std::ostream& output, const Varnis::ILuaTable& sheet);

}  // namespace Tools::Tables
