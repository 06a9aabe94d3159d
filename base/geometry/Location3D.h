#pragma once

#include <cstdint>
#include <span>
#include <stdexcept>
#include <string>

#include "base/geometry/Vector3.h"
#include "base/geometry/numbers/Numbers.h"

namespace Varnis::Geometry {

struct Size3D;

// The place of a cell in a grid.
struct Location3D {
    std::int32_t X = 0;
    std::int32_t Y = 0;
    std::int32_t Z = 0;

    constexpr Location3D() = default;
    constexpr Location3D(std::int32_t x, std::int32_t y, std::int32_t z) : X(x), Y(y), Z(z) {}
    constexpr Location3D(const Size3D& size);
    // Takes the first three numbers. Raises std::out_of_range when there are fewer.
    explicit constexpr Location3D(std::span<const std::int32_t> values) {
        if (values.size() < 3) throw std::out_of_range("values");
        X = values[0];
        Y = values[1];
        Z = values[2];
    }
    // Cuts each component toward zero.
    explicit constexpr Location3D(const Vector3& value)
        : Location3D(TruncateTo<std::int32_t>(value.X), TruncateTo<std::int32_t>(value.Y),
                     TruncateTo<std::int32_t>(value.Z)) {}

    constexpr operator Vector3() const {
        return {static_cast<float>(X), static_cast<float>(Y), static_cast<float>(Z)};
    }

    // Neighbouring cells often share a hash; hash maps of cells need a better one.
    constexpr std::int32_t GetHashCode() const noexcept { return X * 7 + Y * 3 + Z * 13; }
    // "[1 2 3]"
    std::string ToString() const {
        return "[" + std::to_string(X) + " " + std::to_string(Y) + " " + std::to_string(Z) + "]";
    }

    friend constexpr bool operator==(const Location3D&, const Location3D&) = default;
};

}  // namespace Varnis::Geometry
