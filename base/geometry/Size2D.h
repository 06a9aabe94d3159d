#pragma once

#include <algorithm>
#include <cstdint>
#include <span>
#include <stdexcept>
#include <string>

#include "base/geometry/Location2D.h"
#include "base/geometry/Vector2.h"

namespace Varnis::Geometry {

// How many cells a grid has on each axis.
struct Size2D {
    std::int32_t X = 0;
    std::int32_t Y = 0;

    constexpr Size2D() = default;
    constexpr Size2D(std::int32_t x, std::int32_t y) : X(x), Y(y) {}
    constexpr Size2D(const Location2D& location) : Size2D(location.X, location.Y) {}
    // Takes the first two numbers. Raises std::out_of_range when there are fewer.
    explicit constexpr Size2D(std::span<const std::int32_t> values) {
        if (values.size() < 2) throw std::out_of_range("values");
        X = values[0];
        Y = values[1];
    }

    constexpr operator Vector2() const { return {static_cast<float>(X), static_cast<float>(Y)}; }

    constexpr std::int32_t Width() const { return X; }
    constexpr std::int32_t Height() const { return Y; }
    constexpr void SetWidth(std::int32_t value) { X = value; }
    constexpr void SetHeight(std::int32_t value) { Y = value; }
    // A square of the longer side.
    static constexpr Size2D Maximums(const Size2D& size) {
        const std::int32_t longest = std::max(size.X, size.Y);
        return {longest, longest};
    }

    // Hash and text are those of a Location2D with the same numbers.
    constexpr std::int32_t GetHashCode() const noexcept { return Location2D(*this).GetHashCode(); }
    std::string ToString() const { return Location2D(*this).ToString(); }

    friend constexpr bool operator==(const Size2D&, const Size2D&) = default;
};

constexpr Location2D::Location2D(const Size2D& size) : Location2D(size.X, size.Y) {}

}  // namespace Varnis::Geometry
