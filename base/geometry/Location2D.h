#pragma once

#include <cstdint>
#include <span>
#include <stdexcept>
#include <string>

#include "base/geometry/Vector2.h"

namespace Varnis::Geometry {

struct Size2D;

// The place of a cell in a grid.
struct Location2D {
    std::int32_t X = 0;
    std::int32_t Y = 0;

    constexpr Location2D() = default;
    constexpr Location2D(std::int32_t x, std::int32_t y) : X(x), Y(y) {}
    constexpr Location2D(const Size2D& size);
    // Takes the first two numbers. Raises std::out_of_range when there are fewer.
    explicit constexpr Location2D(std::span<const std::int32_t> values) {
        if (values.size() < 2) throw std::out_of_range("values");
        X = values[0];
        Y = values[1];
    }

    constexpr operator Vector2() const { return {static_cast<float>(X), static_cast<float>(Y)}; }

    // Neighbouring cells often share a hash; hash maps of cells need a better one.
    constexpr std::int32_t GetHashCode() const noexcept { return X * 7 + Y * 3; }
    // "[1 2]"
    std::string ToString() const { return "[" + std::to_string(X) + " " + std::to_string(Y) + "]"; }

    friend constexpr bool operator==(const Location2D&, const Location2D&) = default;
};

}  // namespace Varnis::Geometry
