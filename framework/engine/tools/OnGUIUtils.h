#pragma once

#include <cmath>
#include <concepts>
#include <span>

#include "base/geometry/Rectangle.h"
#include "framework/core/collections/ArrayND.h"

// Draws grids of equal cells in windows of Engine::DebugGui.
namespace Varnis::Engine3D::OnGUI::OnGUIUtils {

using Geometry::RectangleF;
using Geometry::Vector2;

// Draws one cell: action(column, row, rect) or action(rect).
template <class Action>
concept CellAction = std::invocable<const Action&, int, int, const RectangleF&> ||
    std::invocable<const Action&, const RectangleF&>;

template <CellAction Action>
void DrawCell(const Action& draw, int column, int row, const RectangleF& rect) {
    if constexpr (std::invocable<const Action&, const RectangleF&>) {
        draw(rect);
    } else {
        draw(column, row, rect);
    }
}

// Draws column by column, from `start` to the right and down. With a width or height below 0 in `cell`, the
// grid goes to the left or up instead. The result is always the rectangle of a grid that goes to the right
// and down.
template <CellAction Action>
RectangleF DrawGrid(const Vector2& start, const Vector2& cell, int columnCount, int rowCount,
                    const Action& draw) {
    const Vector2 size(std::abs(cell.X), std::abs(cell.Y));
    const auto first = [](float place, float step) { return place + (step < 0 ? step : 0); };
    for (int column = 0; column < columnCount; ++column)
        for (int row = 0; row < rowCount; ++row)
            DrawCell(draw, column, row,
                     {first(start.X, cell.X) + cell.X * static_cast<float>(column),
                      first(start.Y, cell.Y) + cell.Y * static_cast<float>(row), size.X, size.Y});
    return {start.X, start.Y, size.X * static_cast<float>(columnCount),
            size.Y * static_cast<float>(rowCount)};
}

// The same with an action for each cell. Cells behind the last action stay empty.
template <CellAction Action>
RectangleF DrawGrid(const Vector2& start, const Vector2& cell, int columnCount, int rowCount,
                    std::span<const Action> draw) {
    std::size_t next = 0;
    return DrawGrid(start, cell, columnCount, rowCount, [&](int column, int row, const RectangleF& rect) {
        if (next < draw.size()) DrawCell(draw[next++], column, row, rect);
    });
}

// The same for a grid of actions, draw(column, row).
template <CellAction Action>
RectangleF DrawGrid(const Vector2& start, const Vector2& cell, const Array2D<Action>& draw) {
    return DrawGrid(
        start, cell, draw.Length(0), draw.Length(1),
        [&](int column, int row, const RectangleF& rect) { DrawCell(draw(column, row), column, row, rect); });
}

}  // namespace Varnis::Engine3D::OnGUI::OnGUIUtils
