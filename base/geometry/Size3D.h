#pragma once

#include <algorithm>
#include <cstdint>
#include <span>
#include <stdexcept>
#include <string>

#include "base/geometry/Location3D.h"
#include "base/geometry/Vector3.h"
#include "base/geometry/numbers/Numbers.h"

namespace Varnis::Geometry {

// How many cells a grid has on each axis.
struct Size3D {
    std::int32_t X = 0;
    std::int32_t Y = 0;
    std::int32_t Z = 0;

    constexpr Size3D() = default;
    constexpr Size3D(std::int32_t x, std::int32_t y, std::int32_t z) : X(x), Y(y), Z(z) {}
    constexpr Size3D(const Location3D& location) : Size3D(location.X, location.Y, location.Z) {}
    // Takes the first three numbers. Raises std::out_of_range when there are fewer.
    explicit constexpr Size3D(std::span<const std::int32_t> values) {
        if (values.size() < 3) throw std::out_of_range("values");
        X = values[0];
        Y = values[1];
        Z = values[2];
    }
    // Cuts each component toward zero.
    explicit constexpr Size3D(const Vector3& value)
        : Size3D(TruncateTo<std::int32_t>(value.X), TruncateTo<std::int32_t>(value.Y),
                 TruncateTo<std::int32_t>(value.Z)) {}

    constexpr operator Vector3() const {
        return {static_cast<float>(X), static_cast<float>(Y), static_cast<float>(Z)};
    }

    constexpr std::int32_t Width() const { return X; }
    constexpr std::int32_t Length() const { return Y; }
    constexpr std::int32_t Height() const { return Z; }
    // A cube of the longest side.
    static constexpr Size3D Maximums(const Size3D& size) {
        const std::int32_t longest = std::max({size.X, size.Y, size.Z});
        return {longest, longest, longest};
    }

    // Hash and text are those of a Location3D with the same numbers.
    constexpr std::int32_t GetHashCode() const noexcept { return Location3D(*this).GetHashCode(); }
    std::string ToString() const { return Location3D(*this).ToString(); }

    friend constexpr bool operator==(const Size3D&, const Size3D&) = default;

    template <class Archive>
    void io(Archive& archive) {
        archive.S32(X);
        archive.S32(Y);
        archive.S32(Z);
    }
};

constexpr Location3D::Location3D(const Size3D& size) : Location3D(size.X, size.Y, size.Z) {}

}  // namespace Varnis::Geometry
