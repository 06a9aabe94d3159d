#include "base/geometry/Ray.h"

#include <array>
#include <cmath>
#include <utility>

#include "base/geometry/BoundingBox.h"
#include "base/geometry/BoundingSphere.h"
#include "base/geometry/Plane.h"

namespace Varnis::Geometry {

std::optional<Ray::Part> Ray::PartIn(const BoundingBox& box) const noexcept {
    // The line is in the box where it is between both faces on every axis.
    std::optional<float> enters;
    std::optional<float> leaves;
    for (const auto& [position, direction, min, max] :
         {std::array{Position.X, Direction.X, box.Min.X, box.Max.X},
          {Position.Y, Direction.Y, box.Min.Y, box.Max.Y},
          {Position.Z, Direction.Z, box.Min.Z, box.Max.Z}}) {
        if (std::fabs(direction) < 1e-6f) {
            if (position < min || position > max) return std::nullopt;
            continue;
        }
        float first = (min - position) / direction;
        float second = (max - position) / direction;
        if (first > second) std::swap(first, second);
        if ((enters && *enters > second) || (leaves && first > *leaves)) return std::nullopt;
        if (!enters || first > *enters) enters = first;
        if (!leaves || second < *leaves) leaves = second;
    }
    return Part{enters, leaves};
}

std::optional<float> Ray::Intersects(const BoundingBox& box) const noexcept {
    const std::optional<Part> part = PartIn(box);
    if (!part) return std::nullopt;
    if (part->Enters && *part->Enters < 0) return *part->Leaves > 0 ? std::optional(0.0f) : std::nullopt;
    return part->Enters;
}

std::optional<float> Ray::Intersects(const BoundingSphere& sphere) const noexcept {
    const Vector3 way = sphere.Center - Position;
    const float squaredRadius = sphere.Radius * sphere.Radius;
    if (way.LengthSquared() < squaredRadius) return 0.0f;
    const float along = Vector3::Dot(Direction, way);
    if (along < 0) return std::nullopt;
    const float rest = squaredRadius + along * along - way.LengthSquared();
    if (rest < 0) return std::nullopt;
    return along - std::sqrt(rest);
}

std::optional<float> Ray::Intersects(const Plane& plane) const noexcept {
    constexpr float nearly = 1e-5f;
    const float speed = plane.DotNormal(Direction);
    if (std::fabs(speed) < nearly) return std::nullopt;
    const float distance = (-plane.D - plane.DotNormal(Position)) / speed;
    if (distance < -nearly) return std::nullopt;
    return distance < 0 ? 0 : distance;
}

std::string Ray::ToString() const {
    return "{{Position:" + Position.ToString() + " Direction:" + Direction.ToString() + "}}";
}
std::string Ray::DebugDisplayString() const {
    return "Pos( " + Position.DebugDisplayString() + " )  \r\nDir( " + Direction.DebugDisplayString() + " )";
}
std::int32_t Ray::GetHashCode() const noexcept {
    return Position.GetHashCode() ^ Direction.GetHashCode();
}

}  // namespace Varnis::Geometry
