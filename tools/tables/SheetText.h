#pragma once

#include <functional>
#include <ostream>
#include <string>
#include <vector>

#include "framework/data/lua/ILuaTable.h"

namespace Tools::Tables {

// A column: its name in the header, and the key of its cells in each row.
struct Column {
    Varnis::Value Key;
    std::string Name;
};

// Both raise an Exception that says what is wrong with the sheet.
std::vector<Column> ColumnsOf(const Varnis::ILuaTable& sheet);
void ForEachRow(const Varnis::ILuaTable& sheet,
                const std::function<void(const Varnis::Value& key, const Varnis::ILuaTable& cells)>& visit);

// Prints the rows as tables that are at most `width` characters wide. Long cells are cut. Each table begins
// with the first column.
void PrintTable(std::ostream& output, const Varnis::ILuaTable& sheet, int width);

// Prints a line for each cell, so that a comparison of two versions shows what has changed.
void PrintLines(std::ostream& output, const Varnis::ILuaTable& sheet);

}  // namespace Tools::Tables
