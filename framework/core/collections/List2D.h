#pragma once

#include <algorithm>
#include <cmath>
#include <string>
#include <utility>

#include "base/geometry/numbers/Numbers.h"
#include "framework/core/base/Exceptions.h"
#include "framework/core/collections/ArrayND.h"
#include "framework/core/collections/Visitors.h"
#include "framework/core/util/Grids.h"

namespace Varnis {

// A grid that grows on demand. Only the cells below XCount and YCount are in use. A smaller size keeps the
// storage and what lies in it, so those cells reappear when the grid grows again within its capacity.
//
// Get, Set, Add and the call operator raise IndexOutOfRangeException outside the used size.
template <class T>
class List2D {
public:
    explicit List2D(int capacity = 10) : matrix_(capacity, capacity) {}

    int XCount() const noexcept { return xcount_; }
    int YCount() const noexcept { return ycount_; }
    void SetXCount(int value) { SetSize(value, ycount_); }
    void SetYCount(int value) { SetSize(xcount_, value); }
    int TotalCount() const noexcept { return xcount_ * ycount_; }
    int XCapacity() const noexcept { return matrix_.Length(0); }
    int YCapacity() const noexcept { return matrix_.Length(1); }

    T& operator()(int x, int y) {
        CheckUsed(x, y);
        return matrix_(x, y);
    }
    const T& operator()(int x, int y) const {
        CheckUsed(x, y);
        return matrix_(x, y);
    }
    T Get(int x, int y) const { return (*this)(x, y); }
    void Set(int x, int y, T v) { (*this)(x, y) = std::move(v); }
    // Outside the used size `v` becomes T's default.
    bool TryGet(int x, int y, T& v) const {
        v = IsUsed(x, y) ? matrix_(x, y) : T();
        return IsUsed(x, y);
    }
    bool TrySet(int x, int y, T v) {
        if (!IsUsed(x, y)) return false;
        matrix_(x, y) = std::move(v);
        return true;
    }
    // Grows as far as the cell needs.
    void Add(int x, int y, T v) {
        Expand(x + 1, y + 1);
        Set(x, y, std::move(v));
    }

    // A dimension that overflows its capacity gets 1.4 times the size; the other one keeps its capacity.
    void SetSize(int w, int h) {
        const int xcapacity = w > XCapacity() ? Grown(w) : XCapacity();
        const int ycapacity = h > YCapacity() ? Grown(h) : YCapacity();
        if (xcapacity != XCapacity() || ycapacity != YCapacity()) matrix_ = UsedCells(xcapacity, ycapacity);
        xcount_ = w;
        ycount_ = h;
    }
    // Never shrinks.
    void Expand(int w, int h) { SetSize(std::max(w, xcount_), std::max(h, ycount_)); }
    void AppendX() { SetSize(xcount_ + 1, ycount_); }
    void AppendY() { SetSize(xcount_, ycount_ + 1); }
    void AppendSquare() { SetSize(xcount_ + 1, ycount_ + 1); }
    // Frees the storage that is not in use.
    void TrimExcess() {
        if (XCapacity() > xcount_ || YCapacity() > ycount_) matrix_ = ToArray();
    }

    Array2D<T> ToArray() const { return UsedCells(xcount_, ycount_); }

    // Calls action(x, y, value) for every used cell, y innermost. An action that returns bool stops the walk
    // with true. It may change the size, and with it the rest of the walk, so it gets a copy of the cell.
    template <class Visitor>
    bool ForEach(Visitor action) const {
        for (int x = 0; x < xcount_; ++x)
            for (int y = 0; y < ycount_; ++y)
                if (StopsAt(action, x, y, T(matrix_(x, y)))) return true;
        return false;
    }

private:
    static int Grown(int size) { return TruncateTo<int>(std::ceil(size * 1.4)); }

    bool IsUsed(int x, int y) const noexcept { return x >= 0 && y >= 0 && x < xcount_ && y < ycount_; }
    void CheckUsed(int x, int y) const {
        if (IsUsed(x, y)) return;
        throw IndexOutOfRangeException("x=" + std::to_string(x) + " y=" + std::to_string(y) + " xcount=" +
                                       std::to_string(xcount_) + " ycount=" + std::to_string(ycount_));
    }

    Array2D<T> UsedCells(int xcapacity, int ycapacity) const {
        Array2D<T> cells(xcapacity, ycapacity);
        CUtils::ArrayCopy2D(matrix_, 0, 0, cells, 0, 0, xcount_, ycount_);
        return cells;
    }

    Array2D<T> matrix_;
    int xcount_ = 0;
    int ycount_ = 0;
};

}  // namespace Varnis
