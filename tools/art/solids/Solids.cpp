/*
 * Measures the distance from a point to a solid, and the box around it. Solid::Distance expresses
 * the point in the solid's own axes, and std::visit picks the ToSurface of its form, so each
 * formula deals with a form around 0. Around picks a BoxAround in the same way. A limb has its
 * direction in End, and its box ignores the axes, so these must stay the default.
 */
#include "tools/art/solids/Solids.h"

#include <algorithm>
#include <cmath>

namespace Art {

namespace {

Vector3 Absolute(const Vector3& v) {
    return {std::abs(v.X), std::abs(v.Y), std::abs(v.Z)};
}

float Largest(const Vector3& v) {
    return std::max({v.X, v.Y, v.Z});
}

float Smallest(const Vector3& v) {
    return std::min({v.X, v.Y, v.Z});
}

// ---- from a point to the surface of a form, less than 0 inside

float ToSurface(const Ball& ball, const Vector3& point) {
    const Vector3 part = point / ball.Radii;
    const float size = part.Length();
    const float growth = (part / ball.Radii).Length();
    // Exact to first order near the surface. With all radii 0.5 and a point at 1 on an axis, size
    // is 2 and growth 4, which gives 2 * 1 / 4 = 0.5. At the middle growth is 0 and cannot divide,
    // so the depth is the smallest radius.
    return growth < 1e-6f ? -Smallest(ball.Radii) : size * (size - 1) / growth;
}

float ToSurface(const Limb& limb, const Vector3& point) {
    const float length = limb.End.Length();
    const float height = Vector3::Dot(point, limb.End) / length;
    const float beside = Vector3::Distance(point, limb.End * (height / length));
    // The side between the ends leans by this angle.
    const float sine = (limb.Radius - limb.EndRadius) / length;
    const float cosine = std::sqrt(1 - sine * sine);
    // How far the point is along the leaning side. Radii 0.3 and 0.1 at length 1 give sine 0.2 and
    // cosine 0.98. A point at height 0.5 and 0.5 beside gets 0.39, which is between 0 and 0.98, so
    // the side counts: 0.49 + 0.1 - 0.3 = 0.29. Beyond either limit, a round end is nearest.
    const float along = height * cosine - beside * sine;
    if (along < 0) return point.Length() - limb.Radius;
    if (along > length * cosine) return Vector3::Distance(point, limb.End) - limb.EndRadius;
    return beside * cosine + height * sine - limb.Radius;
}

float Length(float x, float y) {
    return std::sqrt(x * x + y * y);
}

float ToSurface(const Ring& ring, const Vector3& point) {
    return Length(Length(point.X, point.Z) - ring.Radius, point.Y) - ring.RodRadius;
}

// The distance to something with flat sides and round edges. `beyond` tells how far outside of each side the
// point is.
float ToSides(const Vector3& beyond, float edge) {
    // Moves the sides in by the edge, which is taken off again at the end and so rounds the
    // corners. A point 0.2 and 0.3 beyond two sides, with an edge of 0.1, gets the length of (0.3,
    // 0.4) less 0.1, which is 0.4.
    const Vector3 corner = beyond + Vector3(edge);
    const Vector3 outside(std::max(corner.X, 0.0f), std::max(corner.Y, 0.0f), std::max(corner.Z, 0.0f));
    return outside.Length() + std::min(Largest(corner), 0.0f) - edge;
}

float ToSurface(const Disc& disc, const Vector3& point) {
    const float beside = Length(point.X, point.Z) - disc.Radius;
    // A disc has no third side, so that value is too far below 0 to matter.
    return ToSides({beside, std::abs(point.Y) - disc.HalfHeight, -1e3f}, disc.Edge);
}

float ToSurface(const Box& box, const Vector3& point) {
    return ToSides(Absolute(point) - box.Half, box.Edge);
}

// ---- the box around a solid

BoundingBox BoxAround(const Limb& limb, const Solid& solid) {
    const Vector3 start = solid.Centre, end = solid.Centre + limb.End;
    const Vector3 radius(limb.Radius), endRadius(limb.EndRadius);
    return {Vector3::Min(start - radius, end - endRadius), Vector3::Max(start + radius, end + endRadius)};
}

Vector3 HalfOf(const Ball& ball) {
    return ball.Radii;
}
Vector3 HalfOf(const Ring& ring) {
    return {ring.Radius + ring.RodRadius, ring.RodRadius, ring.Radius + ring.RodRadius};
}
Vector3 HalfOf(const Disc& disc) {
    return {disc.Radius, disc.HalfHeight, disc.Radius};
}
Vector3 HalfOf(const Box& box) {
    return box.Half;
}

// All forms but limbs lie around their middle.
template <class Form>
BoundingBox BoxAround(const Form& form, const Solid& solid) {
    const Vector3 half = HalfOf(form);
    const Axes& axes = solid.Axes;
    // Each axis adds its reach whatever its sign: halves of 1, turned by 45 degrees around Y,
    // reach 0.71 + 0.71 = 1.41 along X. For a turned ball this is more than needed.
    const Vector3 reach = Absolute(axes.X) * half.X + Absolute(axes.Y) * half.Y + Absolute(axes.Z) * half.Z;
    return {solid.Centre - reach, solid.Centre + reach};
}

Vector3 Mirror(const Vector3& v) {
    return {-v.X, v.Y, v.Z};
}

}  // namespace

Axes Axes::Turned(const Vector3& degrees) {
    const auto turn = [rotation = Engine::Space::Euler(degrees)](const Vector3& direction) {
        return Engine::Space::Turn(rotation, direction);
    };
    return {turn(Engine::Space::Right), turn(Engine::Space::Up), turn(Engine::Space::Forward)};
}

Axes Axes::Along(const Vector3& axis) {
    const Vector3 y = Vector3::Normalize(axis);
    // Parallel directions have a cross product of 0, so an axis near Z needs another helper. Where
    // X and Z end up around Y does not matter to rings and discs, which are round there.
    const Vector3 other = std::abs(y.Z) < 0.9f ? Engine::Space::Forward : Engine::Space::Right;
    const Vector3 x = Vector3::Normalize(Vector3::Cross(y, other));
    return {x, y, Vector3::Cross(x, y)};
}

float Solid::Distance(const Vector3& point) const {
    const Vector3 from = point - Centre;
    const Vector3 own{Vector3::Dot(from, Axes.X), Vector3::Dot(from, Axes.Y), Vector3::Dot(from, Axes.Z)};
    return std::visit([&](const auto& form) { return ToSurface(form, own); }, Form);
}

BoundingBox Solid::Around() const {
    return std::visit([this](const auto& form) { return BoxAround(form, *this); }, Form);
}

float Solid::Thickness() const {
    if (const auto* const limb = std::get_if<Limb>(&Form)) return 2 * std::min(limb->Radius, limb->EndRadius);
    if (const auto* const ring = std::get_if<Ring>(&Form)) return 2 * ring->RodRadius;
    return Smallest(Around().Size());
}

Solid Solid::Mirrored() const {
    Solid other = *this;
    other.Centre = Mirror(Centre);
    if (auto* const limb = std::get_if<Limb>(&other.Form)) {
        limb->End = Mirror(limb->End);
        return other;
    }
    // All other forms are the same on both sides of their own first plane.
    other.Axes = {-Mirror(Axes.X), Mirror(Axes.Y), Mirror(Axes.Z)};
    return other;
}

}  // namespace Art
