#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "framework/core/base/Text.h"

namespace Varnis {

// The cells of a text with a row on each line and commas between them. Commas inside double quotes belong to
// their cell, the quotes themselves never do, and every line break ends a row, also inside quotes. Rows keep
// their own lengths. A line break at the end leaves a last row with one empty cell.
class CsvTable {
public:
    CsvTable() = default;
    explicit CsvTable(std::string_view csvText) { LoadFromText(csvText); }

    void LoadFromText(std::string_view csvText);

    const std::vector<std::vector<std::string>>& Cells() const noexcept { return cells_; }
    int MaxRow() const noexcept { return static_cast<int>(cells_.size()); }
    // The number of cells in the longest row.
    int MaxColumn() const noexcept { return maxColumn_; }

    // Null when there is no such cell.
    Text GetCell(int column, int row) const;
    // The number of cells in a row; -1 when there is no such row.
    int GetColumnCount(int row) const;
    // Also true when there is no such row.
    bool IsEmptyRow(int row) const;

private:
    std::vector<std::vector<std::string>> cells_;
    int maxColumn_ = 0;
};

}  // namespace Varnis
