#pragma once

#include <functional>
#include <ostream>
#include <string>
#include <vector>

#include "framework/data/lua/ILuaTable.h"

namespace Tools::Tables {

// A name of the header, and where its cells stand in each row.
struct Column {
    Varnis::Value Key;
    std::string Name;
};

// Both raise an Exception that says what is wrong with the sheet.
std::vector<Column> ColumnsOf(const Varnis::ILuaTable& sheet);
void ForEachRow(const Varnis::ILuaTable& sheet,
                const std::function<void(const Varnis::Value& key, const Varnis::ILuaTable& cells)>& visit);

// The rows as tables of at most that many columns of characters. Long cells are cut; the first column leads
// each table.
void PrintTable(std::ostream& output, const Varnis::ILuaTable& sheet, int width);

// The rows with a line for each cell, so that a comparison of two versions shows what changed.
void PrintLines(std::ostream& output, const Varnis::ILuaTable& sheet);

}  // namespace Tools::Tables
