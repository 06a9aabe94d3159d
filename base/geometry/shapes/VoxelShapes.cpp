/*
 * Builds upright walls and tests upright bodies against points and cylinders. A test compares the
 * height ranges and the flat shapes separately, and both have to meet. Each pair of shapes is
 * worked out in one place and the opposite call forwards to it: cylinder against fan in
 * VoxelCylinder, cylinder against wall in the wall's own type. Flat-ended walls are first made as
 * round-ended ones and then given their corners, which the later tests rely on.
 */
#include "base/geometry/shapes/VoxelShapes.h"

#include "base/geometry/CMath.h"
#include "base/geometry/shapes/CollisionMath.h"
#include "base/geometry/shapes/ShapeTests.h"

namespace Varnis::Geometry {

namespace {

// Negates the two ways of being apart. Touching counts: a body from 0 to 2 meets one that starts
// at 2. A height of 0 stands for a single level, which is how VoxelFan tests a point.
bool HeightsMeet(float z1, float height1, float z2, float height2) {
    return !(z1 + height1 < z2 || z1 > z2 + height2);
}

// Whether the point lies in the flat fan, if its radius were larger by `further`.
bool IsInFlatFan(const VoxelFan& fan, const Vector2& point, float further) {
    // Growing the fan stands in for the size of the other body: with radius 5 and `further` 1, its
    // centre may be up to 6 away. The angles are not widened.
    const float reach = fan.Radius + further;
    if (Vector2::DistanceSquared(point, fan.Center) > reach * reach) return false;
    // Copies, because IsInFanRange changes the ends it is given and the fan has to stay as it is.
    float start = fan.StartAngle;
    float end = fan.EndAngle;
    return CMath::IsInFanRange(CMath::GetDirection(fan.Center, point), start, end);
}

// The values follow the order of the members in VoxelRectStripe. The corners are worked out here
// once, so later changes to LineP, LineQ or LineRaidus do not move them. The direction has to be
// the one the wall was built with.
VoxelRectStripe WithFlatEnds(const VoxelStripe& wall, float direction) {
    return {wall.LineP,      wall.LineQ,
            wall.LineRaidus, wall.Z,
            wall.Height,     CollisionMath::StripCorners(wall.LineP, wall.LineQ, direction, wall.LineRaidus)};
}

}  // namespace

bool VoxelCylinder::Intersects(const Vector3& point) const noexcept {
    return CMath::IsIncludeEqual(point.Z, Center.Z, Center.Z + Height) &&
           CMath::IncludeRoundPoint(Center.X, Center.Y, Radius, point.X, point.Y);
}

bool VoxelCylinder::Intersects(const VoxelCylinder& other) const noexcept {
    return HeightsMeet(Center.Z, Height, other.Center.Z, other.Height) &&
           CollisionMath::CircleCircleIntersect(Center, Radius, other.Center, other.Radius);
}

bool VoxelCylinder::Intersects(const VoxelFan& fan) const noexcept {
    return HeightsMeet(Center.Z, Height, fan.Center.Z, fan.Height) && IsInFlatFan(fan, Center, Radius);
}

// Forwards to the wall, which does the work. The wall's method must not forward back, or the calls
// would never end.
bool VoxelCylinder::Intersects(const VoxelStripe& stripe) const noexcept {
    return stripe.Intersects(*this);
}

bool VoxelCylinder::Intersects(const VoxelRectStripe& stripe) const noexcept {
    return stripe.Intersects(*this);
}

bool VoxelFan::Intersects(const Vector3& point) const noexcept {
    return HeightsMeet(point.Z, 0, Center.Z, Height) && IsInFlatFan(*this, point, 0);
}

bool VoxelFan::Intersects(const VoxelCylinder& cylinder) const noexcept {
    return cylinder.Intersects(*this);
}

// Half the length goes to each side of the centre: distance 10 and wide 2 give ends 5 away and a
// half thickness of 1. The round ends reach 1 further on both sides.
VoxelStripe VoxelStripe::InitFromCenter(const Vector3& center, float direction, float wide, float distance,
                                        float height) noexcept {
    return {CollisionMath::MoveToByRadians(center, direction, -distance / 2),
            CollisionMath::MoveToByRadians(center, direction, distance / 2), wide / 2, center.Z, height};
}

VoxelStripe VoxelStripe::InitFromRay(const Vector3& center, float direction, float wide, float distance,
                                     float height) noexcept {
    return {center, CollisionMath::MoveToByRadians(center, direction, distance), wide / 2, center.Z, height};
}

// The ends lie a quarter turn to either side of the direction. With wide 10 and distance 2, each
// is 5 from the centre and the half thickness is 1.
VoxelStripe VoxelStripe::InitFromWideCenter(const Vector3& center, float direction, float wide,
                                            float distance, float height) noexcept {
    return {CollisionMath::MoveToByRadians(center, direction - CMath::PI_DIV_2, wide / 2),
            CollisionMath::MoveToByRadians(center, direction + CMath::PI_DIV_2, wide / 2), distance / 2,
            center.Z, height};
}

// Takes the half thickness as it is, without halving it as the other makers do. The base height
// comes from lineP, since lineQ has none.
VoxelStripe VoxelStripe::InitFromPoint(const Vector3& lineP, const Vector2& lineQ, float lineRadius,
                                       float height) noexcept {
    return {lineP, lineQ, lineRadius, lineP.Z, height};
}

bool VoxelStripe::Intersects(const VoxelCylinder& cylinder) const noexcept {
    if (!HeightsMeet(Z, Height, cylinder.Center.Z, cylinder.Height)) return false;
    // Tests both ends by themselves, since a wall of length 0 meets nothing as a segment.
    return CollisionMath::CircleCircleIntersect(LineP, LineRaidus, cylinder.Center, cylinder.Radius) ||
           CollisionMath::CircleCircleIntersect(LineQ, LineRaidus, cylinder.Center, cylinder.Radius) ||
           CollisionMath::CircleLineCollide(cylinder.Center, cylinder.Radius + LineRaidus, LineP, LineQ);
}

VoxelRectStripe VoxelRectStripe::InitFromCenter(const Vector3& center, float direction, float wide,
                                                float distance, float height) noexcept {
    return WithFlatEnds(VoxelStripe::InitFromCenter(center, direction, wide, distance, height), direction);
}

VoxelRectStripe VoxelRectStripe::InitFromRay(const Vector3& center, float direction, float wide,
                                             float distance, float height) noexcept {
    return WithFlatEnds(VoxelStripe::InitFromRay(center, direction, wide, distance, height), direction);
}

// The test against the centre line rejects distant cylinders before the corners are looked at. It
// also means that a wall of length 0 meets nothing, unlike one with round ends. Polygon has four
// corners at all times, so the exception for an empty list cannot arise under noexcept.
bool VoxelRectStripe::Intersects(const VoxelCylinder& cylinder) const noexcept {
    const Vector2 center = cylinder.Center;
    return HeightsMeet(Z, Height, cylinder.Center.Z, cylinder.Height) &&
           CollisionMath::CircleLineCollide(center, LineRaidus + cylinder.Radius, LineP, LineQ) &&
           CMath::IntersectRoundPolygon(center.X, center.Y, cylinder.Radius, Polygon);
}

}  // namespace Varnis::Geometry
