#include "base/geometry/BoundingBox.h"

#include <algorithm>
#include <stdexcept>

#include "base/geometry/BoundingFrustum.h"
#include "base/geometry/BoundingSphere.h"
#include "base/geometry/Ray.h"

namespace Varnis::Geometry {

namespace {

bool IsInside(const BoundingBox& box, const Vector3& c, float reach) {
    const Vector3 low = c - box.Min, high = box.Max - c;
    return low.X >= reach && low.Y >= reach && low.Z >= reach && high.X >= reach && high.Y >= reach &&
           high.Z >= reach;
}

}  // namespace

ContainmentType BoundingBox::Contains(const BoundingBox& box) const noexcept {
    if (box.Max.X < Min.X || box.Min.X > Max.X || box.Max.Y < Min.Y || box.Min.Y > Max.Y ||
        box.Max.Z < Min.Z || box.Min.Z > Max.Z)
        return ContainmentType::Disjoint;
    const bool isInside = box.Min.X >= Min.X && box.Max.X <= Max.X && box.Min.Y >= Min.Y &&
                          box.Max.Y <= Max.Y && box.Min.Z >= Min.Z && box.Max.Z <= Max.Z;
    return isInside ? ContainmentType::Contains : ContainmentType::Intersects;
}

ContainmentType BoundingBox::Contains(const BoundingSphere& sphere) const noexcept {
    const Vector3& c = sphere.Center;
    const float r = sphere.Radius;
    if (IsInside(*this, c, r)) return ContainmentType::Contains;
    double distance = 0;
    for (const auto& [center, min, max] :
         {std::array{c.X, Min.X, Max.X}, {c.Y, Min.Y, Max.Y}, {c.Z, Min.Z, Max.Z}}) {
        if (center - min < 0) {
            const float outside = center - min;
            if (outside < -r) return ContainmentType::Disjoint;
            distance += static_cast<double>(outside) * outside;
        } else if (center - max > 0) {
            const float outside = center - max;
            if (outside > r) return ContainmentType::Disjoint;
            distance += static_cast<double>(outside) * outside;
        }
    }
    return distance <= static_cast<double>(r) * r ? ContainmentType::Intersects : ContainmentType::Disjoint;
}

ContainmentType BoundingBox::Contains(const BoundingFrustum& frustum) const noexcept {
    const bool hasAll = std::ranges::none_of(frustum.GetCorners(), [this](const Vector3& corner) {
        return Contains(corner) == ContainmentType::Disjoint;
    });
    if (hasAll) return ContainmentType::Contains;
    return Intersects(frustum) ? ContainmentType::Intersects : ContainmentType::Disjoint;
}

bool BoundingBox::Intersects(const BoundingSphere& sphere) const noexcept {
    // For a centre inside the box, the nearest point is the centre itself.
    const Vector3 nearest = Vector3::Clamp(sphere.Center, Min, Max);
    return Vector3::DistanceSquared(sphere.Center, nearest) <= sphere.Radius * sphere.Radius;
}

bool BoundingBox::Intersects(const BoundingFrustum& frustum) const noexcept {
    return frustum.Intersects(*this);
}

PlaneIntersectionType BoundingBox::Intersects(const Plane& plane) const noexcept {
    const Vector3& n = plane.Normal;
    const Vector3 farthest(n.X >= 0 ? Max.X : Min.X, n.Y >= 0 ? Max.Y : Min.Y, n.Z >= 0 ? Max.Z : Min.Z);
    const Vector3 nearest(n.X >= 0 ? Min.X : Max.X, n.Y >= 0 ? Min.Y : Max.Y, n.Z >= 0 ? Min.Z : Max.Z);
    if (plane.DotCoordinate(nearest) > 0) return PlaneIntersectionType::Front;
    return plane.DotCoordinate(farthest) < 0 ? PlaneIntersectionType::Back
                                             : PlaneIntersectionType::Intersecting;
}

std::optional<float> BoundingBox::Intersects(const Ray& ray) const noexcept {
    return ray.Intersects(*this);
}

BoundingBox BoundingBox::CreateFromPoints(std::span<const Vector3> points) {
    if (points.empty()) throw std::invalid_argument("points");
    BoundingBox box(MaxVector3, MinVector3);
    for (const Vector3& point : points) box = {Vector3::Min(box.Min, point), Vector3::Max(box.Max, point)};
    return box;
}

BoundingBox BoundingBox::CreateFromSphere(const BoundingSphere& sphere) noexcept {
    return {sphere.Center - Vector3(sphere.Radius), sphere.Center + Vector3(sphere.Radius)};
}

BoundingBox BoundingBox::ExpandCube(const BoundingBox& box) noexcept {
    return {Vector3(std::min({box.Min.X, box.Min.Y, box.Min.Z})),
            Vector3(std::max({box.Max.X, box.Max.Y, box.Max.Z}))};
}

std::array<Vector3, BoundingBox::CornerCount> BoundingBox::GetCorners() const noexcept {
    return {{{Min.X, Max.Y, Max.Z},
             {Max.X, Max.Y, Max.Z},
             {Max.X, Min.Y, Max.Z},
             {Min.X, Min.Y, Max.Z},
             {Min.X, Max.Y, Min.Z},
             {Max.X, Max.Y, Min.Z},
             {Max.X, Min.Y, Min.Z},
             {Min.X, Min.Y, Min.Z}}};
}
void BoundingBox::GetCorners(std::span<Vector3> corners) const {
    if (corners.size() < CornerCount) throw std::out_of_range("Not Enought Corners");
    std::ranges::copy(GetCorners(), corners.begin());
}

std::string BoundingBox::ToString() const {
    return "{{Min:" + Min.ToString() + " Max:" + Max.ToString() + "}}";
}
std::string BoundingBox::DebugDisplayString() const {
    return "Min( " + Min.DebugDisplayString() + " )  \r\nMax( " + Max.DebugDisplayString() + " )";
}
std::int32_t BoundingBox::GetHashCode() const noexcept {
    return Min.GetHashCode() + Max.GetHashCode();
}

}  // namespace Varnis::Geometry
