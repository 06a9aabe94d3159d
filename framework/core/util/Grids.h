#pragma once

#include <algorithm>
#include <functional>
#include <span>
#include <type_traits>
#include <utility>
#include <vector>

#include "framework/core/collections/ArrayND.h"
#include "framework/core/collections/Elements.h"
#include "framework/core/collections/Visitors.h"

namespace Varnis {
class Value;
}

// Walks over coordinates and over the cells of grids, and the arithmetic between the indices of an array and
// the position of an element in memory.
//
// Every walk runs x outermost and the last index innermost. A visitor that returns bool stops it with true;
// the walk returns whether one did. Functions that walk a grid also take a Ref to one; a null Ref has no
// cells.
namespace Varnis::CUtils {

// ---- Coordinates

// From (sx, sy) in steps of ax and ay; w and h are not lengths but the ends, which are not visited.
template <class Visitor>
bool ForEach2D(int sx, int sy, int w, int h, int ax, int ay, Visitor action) {
    for (int x = sx; x < w; x += ax)
        for (int y = sy; y < h; y += ay)
            if (StopsAt(action, x, y)) return true;
    return false;
}
template <class Visitor>
bool ForEach2D(int w, int h, Visitor action) {
    return ForEach2D(0, 0, w, h, 1, 1, std::move(action));
}

template <class Visitor>
bool ForEach3D(int sx, int sy, int sz, int xlen, int ylen, int zlen, int ax, int ay, int az, Visitor action) {
    for (int x = sx; x < xlen; x += ax)
        for (int y = sy; y < ylen; y += ay)
            for (int z = sz; z < zlen; z += az)
                if (StopsAt(action, x, y, z)) return true;
    return false;
}
template <class Visitor>
bool ForEach3D(int xlen, int ylen, int zlen, Visitor action) {
    return ForEach3D(0, 0, 0, xlen, ylen, zlen, 1, 1, 1, std::move(action));
}

// ---- Cells: action(value, x, y) and action(value, x, y, z)

template <class Grid, class Visitor>
bool ForEachArray2D(Grid&& array2d, int sx, int sy, int xlen, int ylen, int ax, int ay, Visitor action) {
    auto* const grid = Present(array2d);
    if (grid == nullptr) return false;
    return ForEach2D(sx, sy, xlen, ylen, ax, ay,
                     [&](int x, int y) { return StopsAt(action, (*grid)(x, y), x, y); });
}
template <class Grid, class Visitor>
bool ForEachArray2D(Grid&& array2d, Visitor action) {
    auto* const grid = Present(array2d);
    if (grid == nullptr) return false;
    return ForEachArray2D(*grid, 0, 0, grid->Length(0), grid->Length(1), 1, 1, std::move(action));
}

template <class Grid, class Visitor>
bool ForEachArray3D(Grid&& matrix3D, int sx, int sy, int sz, int xlen, int ylen, int zlen, int ax, int ay,
                    int az, Visitor action) {
    auto* const grid = Present(matrix3D);
    if (grid == nullptr) return false;
    return ForEach3D(sx, sy, sz, xlen, ylen, zlen, ax, ay, az,
                     [&](int x, int y, int z) { return StopsAt(action, (*grid)(x, y, z), x, y, z); });
}
template <class Grid, class Visitor>
bool ForEachArray3D(Grid&& matrix3D, Visitor action) {
    auto* const grid = Present(matrix3D);
    if (grid == nullptr) return false;
    return ForEachArray3D(*grid, 0, 0, 0, grid->Length(0), grid->Length(1), grid->Length(2), 1, 1, 1,
                          std::move(action));
}

// Sets every cell to action(x, y) or action(x, y, z).
template <class Grid, class Make>
void InitArray2D(Grid&& array2d, Make action) {
    ForEachArray2D(array2d, [&](auto& value, int x, int y) { value = action(x, y); });
}
template <class Grid, class Make>
void InitArray3D(Grid&& matrix3D, Make action) {
    ForEachArray3D(matrix3D, [&](auto& value, int x, int y, int z) { value = action(x, y, z); });
}

// Walks square blocks of `slice` by `slice` cells: begin(x0, y0), action(value, x, y) for each cell, end(x0,
// y0).
template <class T, class Begin, class Action, class End>
void SliceArray2D(const Array2D<T>& array2d, int slice, Begin begin, Action action, End end) {
    const int w = array2d.Length(0);
    const int h = array2d.Length(1);
    ForEach2D(0, 0, w, h, slice, slice, [&](int x0, int y0) {
        begin(x0, y0);
        ForEachArray2D(array2d, x0, y0, std::min(x0 + slice, w), std::min(y0 + slice, h), 1, 1,
                       std::ref(action));
        end(x0, y0);
    });
}
// Walks cubic blocks: action(x0, y0, z0) returns the visitor for the cells of that block.
template <class T, class Action>
void SliceArray3D(const Array3D<T>& matrix3D, int slice, Action action) {
    const int xlen = matrix3D.Length(0);
    const int ylen = matrix3D.Length(1);
    const int zlen = matrix3D.Length(2);
    ForEach3D(0, 0, 0, xlen, ylen, zlen, slice, slice, slice, [&](int x0, int y0, int z0) {
        ForEachArray3D(matrix3D, x0, y0, z0, std::min(x0 + slice, xlen), std::min(y0 + slice, ylen),
                       std::min(z0 + slice, zlen), 1, 1, 1, action(x0, y0, z0));
    });
}

// ---- Copies

// Copies wc by hc cells from (sx, sy) in `src` to (dx, dy) in `dst`.
template <class T>
void ArrayCopy2D(const Array2D<T>& src, int sx, int sy, Array2D<T>& dst, int dx, int dy, int wc, int hc) {
    ForEach2D(wc, hc, [&](int i, int j) { dst(dx + i, dy + j) = src(sx + i, sy + j); });
}

// A grid of the same shape with converter(x, y, value) in its cells.
template <class T, class Converter>
auto Convert2D(const Array2D<T>& src, Converter converter) {
    Array2D<std::remove_cvref_t<std::invoke_result_t<Converter&, int, int, const T&>>> converted(
        src.Lengths());
    InitArray2D(converted, [&](int x, int y) { return converter(x, y, src(x, y)); });
    return converted;
}

// ---- Shapes of arrays of any rank; `ranks` are the lengths of the dimensions

std::vector<int> GetArrayRanges(const Value& array);
int GetArrayTotalCount(const Value& array);

// The position of an element in memory. Checks nothing.
int GetArrayTotalIndex(std::span<const int> ranks, std::span<const int> indices);
// The indices of the element at that position. With more than four dimensions, a position outside the array
// raises IndexOutOfRangeException.
std::vector<int> GetArrayRankIndex(std::span<const int> ranks, int total_index);

}  // namespace Varnis::CUtils
