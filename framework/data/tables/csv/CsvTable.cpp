/*
 * Splits a text into rows of trimmed cells in one pass over its characters, and answers questions
 * about cells by column and row. Rows may differ in length, so lookups check against the row
 * itself and not against the longest one.
 */
#include "framework/data/tables/csv/CsvTable.h"

#include <algorithm>

#include "framework/core/util/TextUtils.h"

namespace Varnis {

void CsvTable::LoadFromText(std::string_view csvText) {
    // One row must exist from the start, because endCell writes to the last row.
    cells_.assign(1, {});
    std::string cell;
    bool isQuoted = false;
    const auto endCell = [&] {
        cells_.back().emplace_back(CUtils::Trim(cell));
        cell.clear();
    };
    for (const char c : csvText) {
        if (c == '"') {
            // A quote only flips the state and is dropped, so `"a,b",c` gives the cells `a,b` and
            // `c`.
            isQuoted = !isQuoted;
        } else if (c == '\n') {
            endCell();
            cells_.emplace_back();
        } else if (c == ',' && !isQuoted) {
            endCell();
        } else {
            cell += c;
        }
    }
    // No separator follows the last cell, so it is closed here.
    endCell();
    maxColumn_ = 0;
    for (const auto& row : cells_) maxColumn_ = std::max(maxColumn_, static_cast<int>(row.size()));
}

Text CsvTable::GetCell(int column, int row) const {
    if (column < 0 || column >= GetColumnCount(row)) return nullptr;
    return cells_[static_cast<std::size_t>(row)][static_cast<std::size_t>(column)];
}

int CsvTable::GetColumnCount(int row) const {
    return row >= 0 && row < MaxRow() ? static_cast<int>(cells_[static_cast<std::size_t>(row)].size()) : -1;
}

bool CsvTable::IsEmptyRow(int row) const {
    // The count is checked first, since the index is valid only for an existing row.
    return GetColumnCount(row) < 0 ||
           std::ranges::all_of(cells_[static_cast<std::size_t>(row)], &std::string::empty);
}

}  // namespace Varnis
