#pragma once

#include <algorithm>
#include <array>
#include <cmath>
#include <cstddef>
#include <cstdint>
#include <utility>

#include "base/geometry/CMath.h"
#include "base/geometry/Location3D.h"
#include "base/geometry/Vector2.h"
#include "base/geometry/Vector3.h"
#include "base/geometry/VectorHelper.h"
#include "base/geometry/shapes/RayCast.h"
#include "framework/core/collections/ArrayND.h"
#include "framework/core/collections/Elements.h"
#include "framework/core/collections/Visitors.h"

// Follows rays through grids and passes the cells on their way to a visitor, which ends the walk by returning
// true. Rays advance by half a cell at a time, so a cell may be missed if a ray only cuts its corner.
namespace Varnis::Space::GridMatrix {

namespace Detail {

// `advance(position, distance)` moves the position along the ray.
template <class Matrix, class Advance, class Visitor>
auto* Walk(Matrix& matrix2D, float gridSize, Geometry::Vector2 position, float length, Advance advance,
           Visitor& action, bool breakOutBounds) {
    const int width = matrix2D.Length(0);
    const int height = matrix2D.Length(1);
    decltype(&matrix2D(0, 0)) found = nullptr;
    const auto offer = [&](int x, int y) {
        auto& cell = matrix2D(x, y);
        if (!IsNull(cell) && StopsAt(action, cell, x, y, position)) found = &cell;
        return found != nullptr;
    };

    int oldX = -1;
    int oldY = -1;
    // In a grid of one row, each cell takes two steps.
    const std::int64_t steps =
        std::max(std::int64_t{width} * height, std::int64_t{2} * std::max(width, height)) + 1;
    for (std::int64_t step = 0; step < steps; ++step) {
        if (std::isnan(position.X) || std::isnan(position.Y)) break;
        const int x = CMath::CycDiv(position.X, gridSize);
        const int y = CMath::CycDiv(position.Y, gridSize);
        const bool wasInside = oldX >= 0;
        if (x < 0 || y < 0 || x >= width || y >= height) {
            if (breakOutBounds || wasInside) break;
        } else if (x != oldX || y != oldY) {
            // If the ray crosses a corner, the two cells beside it come after the new one.
            if (offer(x, y) || (wasInside && (offer(oldX, y) || offer(x, oldY)))) break;
            oldX = x;
            oldY = y;
        }
        // Also ends the walk if the length is not a number.
        if (!(length > 0)) break;
        const float distance = std::min(gridSize / 2, length);
        advance(position, distance);
        length -= distance;
    }
    return found;
}

// The new cell, and the cells that share some of its indices and have the old cell's index on the other axes,
// the nearest to the start of the ray first. At most seven; the old cell is among them unless all three
// indices have changed.
class CellsAtBorder {
public:
    CellsAtBorder(const Geometry::Location3D& oldCell, const Geometry::Location3D& newCell,
                  const Geometry::Vector3& gridSize, const Geometry::Vector3& rayStart) {
        const int changed = (oldCell.X != newCell.X ? 1 : 0) | (oldCell.Y != newCell.Y ? 2 : 0) |
                            (oldCell.Z != newCell.Z ? 4 : 0);
        // Each bit stands for an axis on which the cell keeps the old index.
        for (const int kept : {0, 1, 2, 4, 3, 5, 6}) {
            if ((kept & ~changed) != 0) continue;
            const Geometry::Location3D cell((kept & 1) != 0 ? oldCell.X : newCell.X,
                                            (kept & 2) != 0 ? oldCell.Y : newCell.Y,
                                            (kept & 4) != 0 ? oldCell.Z : newCell.Z);
            const Geometry::Vector3 center = gridSize * Geometry::Vector3(cell) + gridSize / 2;
            Insert(cell, Geometry::Vector3::DistanceSquared(rayStart, center));
        }
    }

    const Geometry::Location3D* begin() const noexcept { return cells_.data(); }
    const Geometry::Location3D* end() const noexcept { return cells_.data() + count_; }

private:
    void Insert(const Geometry::Location3D& cell, float distance) noexcept {
        std::size_t place = count_++;
        for (; place > 0 && distance < distances_[place - 1]; --place) {
            cells_[place] = cells_[place - 1];
            distances_[place] = distances_[place - 1];
        }
        cells_[place] = cell;
        distances_[place] = distance;
    }

    std::array<Geometry::Location3D, 7> cells_;
    std::array<float, 7> distances_{};
    std::size_t count_ = 0;
};

}  // namespace Detail

// Both functions go through a grid of square cells. The first one calls action(cell, x, y, position), the
// second one action(cell, x, y, px, py). They return a pointer to the accepted cell in the grid, or null if
// there is none. Null cells are left out, and the cell that the ray comes from may be offered again.
//
// A ray may begin outside the grid, unless breakOutBounds is set. The walk ends where the ray leaves the
// grid.
template <class Matrix, class Visitor>
auto* ForEachCellsRayStepPloar(Matrix& matrix2D, float gridSize, const Geometry::Vector2& center,
                               const Geometry::Vector2& target, Visitor action, bool breakOutBounds) {
    const Geometry::Vector2 direction = Geometry::Vector2::Normalize(target - center);
    const auto advance = [&](Geometry::Vector2& position, float distance) {
        position = position + direction * distance;
    };
    return Detail::Walk(matrix2D, gridSize, center, Geometry::Vector2::Distance(center, target), advance,
                        action, breakOutBounds);
}

// `dir` is an angle in radians, from +X towards +Y.
template <class Matrix, class Visitor>
auto* ForEachCellsRayStepPloar(Matrix& matrix2D, float x0, float y0, float dir, float len, float gridSize,
                               Visitor action, bool breakOutBounds) {
    const auto advance = [&](Geometry::Vector2& position, float distance) {
        Geometry::VectorHelper::MovePolar(position, dir, distance);
    };
    auto visitor = [&](auto& cell, int x, int y, const Geometry::Vector2& position) {
        return StopsAt(action, cell, x, y, position.X, position.Y);
    };
    return Detail::Walk(matrix2D, gridSize, {x0, y0}, len, advance, visitor, breakOutBounds);
}

// Casts a ray through a grid in space. matrix3D(x, y, z, data) tells whether there is a cell and gives its
// data; action(data, location, position) accepts the cell by returning true. Returns whether a cell was
// accepted, with its data in `touch`.
//
// At each border, the cells that the ray may have cut are offered together with the new one, the nearest to
// the start first. A cell is offered once; only the first one may come again at the first border.
template <class T, class Lookup, class Visitor>
bool TryRayCast3D(Lookup matrix3D, const Geometry::Vector3& gridSize, const Geometry::RayCast& ray,
                  Visitor action, T& touch) {
    using Geometry::Location3D;
    using Geometry::Vector3;

    touch = T();
    Vector3 position = ray.center;
    // Only a position with a NaN differs from itself.
    if (position != position) return false;

    const auto accepts = [&](const Location3D& cell) {
        T data{};
        if (!matrix3D(cell.X, cell.Y, cell.Z, data) || !StopsAt(action, data, cell, position)) return false;
        touch = std::move(data);
        return true;
    };
    const auto cellAt = [&](const Vector3& place) {
        return Location3D(CMath::CycDiv(place.X, gridSize.X), CMath::CycDiv(place.Y, gridSize.Y),
                          CMath::CycDiv(place.Z, gridSize.Z));
    };

    Location3D cell = cellAt(position);
    if (accepts(cell)) return true;

    const Vector3 direction = Vector3::Normalize(ray.normal);
    const float step = CMath::Min(gridSize.X, gridSize.Y, gridSize.Z) / 2;
    float remaining = ray.distance;
    for (bool isFirstBorder = true; remaining > 0;) {
        const float distance = std::min(step, remaining);
        const Vector3 next = position + direction * distance;
        // The position is so far out that rounding loses the step, or it is not a number.
        if (next == position || next != next) return false;
        position = next;
        remaining -= distance;

        const Location3D nextCell = cellAt(position);
        if (nextCell == cell) continue;
        for (const Location3D& cut : Detail::CellsAtBorder(cell, nextCell, gridSize, ray.center))
            if ((isFirstBorder || cut != cell) && accepts(cut)) return true;
        cell = nextCell;
        isFirstBorder = false;
    }
    return false;
}

}  // namespace Varnis::Space::GridMatrix
