#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <span>
#include <string>

#include "base/geometry/ContainmentType.h"
#include "base/geometry/Matrix.h"
#include "base/geometry/Plane.h"
#include "base/geometry/Vector3.h"

namespace Varnis::Geometry {

struct BoundingBox;
struct BoundingSphere;
struct Ray;

// What a camera sees: the points that its view and projection matrix maps into x and y from -1 to 1 and z
// from 0 to 1. A singular matrix gives planes and corners that are NaN or infinite.
class BoundingFrustum {
public:
    static constexpr int PlaneCount = 6;
    static constexpr int CornerCount = 8;

    explicit BoundingFrustum(const Matrix& value) { SetMatrix(value); }

    const Matrix& GetMatrix() const noexcept { return matrix_; }
    void SetMatrix(const Matrix& value);

    // The normals of the planes have length 1 and point out of the volume.
    const Plane& Near() const noexcept { return planes_[0]; }
    const Plane& Far() const noexcept { return planes_[1]; }
    const Plane& Left() const noexcept { return planes_[2]; }
    const Plane& Right() const noexcept { return planes_[3]; }
    const Plane& Top() const noexcept { return planes_[4]; }
    const Plane& Bottom() const noexcept { return planes_[5]; }

    // The corners of the near plane: left top, right top, right bottom, left bottom. Then those of the far
    // plane.
    const std::array<Vector3, CornerCount>& GetCorners() const noexcept { return corners_; }

    // Fills the first eight elements. Raises std::out_of_range when there are fewer.
    void GetCorners(std::span<Vector3> corners) const;

    // A point on a plane is inside. Boxes and spheres near an edge may count as Intersects though they are
    // apart.
    ContainmentType Contains(const Vector3& point) const noexcept;
    ContainmentType Contains(const BoundingBox& box) const noexcept;
    ContainmentType Contains(const BoundingSphere& sphere) const noexcept;
    ContainmentType Contains(const BoundingFrustum& other) const noexcept;
    template <class Other>
    bool Intersects(const Other& other) const noexcept {
        return Contains(other) != ContainmentType::Disjoint;
    }
    PlaneIntersectionType Intersects(const Plane& plane) const noexcept;
    // The distance at which the ray enters, see Ray::Intersects.
    std::optional<float> Intersects(const Ray& ray) const noexcept;
    template <class Other>
    void Contains(const Other& other, ContainmentType& result) const {
        result = Contains(other);
    }
    template <class Other, class Result>
    void Intersects(const Other& other, Result& result) const {
        result = Intersects(other);
    }

    std::string ToString() const;
    std::string DebugDisplayString() const;
    std::int32_t GetHashCode() const noexcept { return matrix_.GetHashCode(); }

    friend bool operator==(const BoundingFrustum& a, const BoundingFrustum& b) {
        return a.matrix_ == b.matrix_;
    }

private:
    template <class Volume>
    ContainmentType ContainsVolume(const Volume& volume) const noexcept;

    Matrix matrix_;
    std::array<Plane, PlaneCount> planes_;
    std::array<Vector3, CornerCount> corners_;
};

}  // namespace Varnis::Geometry
