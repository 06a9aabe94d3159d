/*
 * Holds three whole numbers as a grid size and converts them from and to the other 3D types of the
 * library. The constructors from a location, a span and a vector end in the same three fields, and
 * io passes those fields to an archive.
 */
#pragma once

#include <cstdint>
#include <span>
#include <stdexcept>

#include "framework/geometry/Location3D.h"
#include "framework/geometry/Vector3.h"
#include "framework/geometry/numbers/Numbers.h"

namespace Varnis::Geometry {

// How many cells a grid has on each axis.
struct Size3D {
    std::int32_t X = 0;
    std::int32_t Y = 0;
    std::int32_t Z = 0;

    constexpr Size3D() = default;
    constexpr Size3D(std::int32_t x, std::int32_t y, std::int32_t z) : X(x), Y(y), Z(z) {}
    // Implicit, like the constructor of Location3D at the end, so the two types can stand in for
    // each other in calls.
    constexpr Size3D(const Location3D& location) : Size3D(location.X, location.Y, location.Z) {}
    // The first three numbers. Fewer raise std::out_of_range.
    explicit constexpr Size3D(std::span<const std::int32_t> values) {
        // Must come before the indexing, which has no check of its own. Values after the third are
        // ignored.
        if (values.size() < 3) throw std::out_of_range("values");
        X = values[0];
        Y = values[1];
        Z = values[2];
    }
    // Cuts each component toward zero.
    explicit constexpr Size3D(const Vector3& value)
        : Size3D(TruncateTo<std::int32_t>(value.X), TruncateTo<std::int32_t>(value.Y),
                 TruncateTo<std::int32_t>(value.Z)) {}

    // A float holds whole numbers exactly up to 16777216; 16777217 becomes 16777216.
    constexpr operator Vector3() const {
        return {static_cast<float>(X), static_cast<float>(Y), static_cast<float>(Z)};
    }

    friend constexpr bool operator==(const Size3D&, const Size3D&) = default;

    template <class Archive>
    void io(Archive& archive) {
        // The order of these calls is the order in the archive, so changing it breaks stored data.
        archive.S32(X);
        archive.S32(Y);
        archive.S32(Z);
    }
};

// Stands here because it reads the members of Size3D, which must be a complete type for that.
constexpr Location3D::Location3D(const Size3D& size) : Location3D(size.X, size.Y, size.Z) {}

}  // namespace Varnis::Geometry
