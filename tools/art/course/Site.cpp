/*
 * Turns the colliders of a map into a list of boxes to stand on, and answers which places players
 * can get to from them. The constructor fills the list once and then derives the bounds, the water
 * level and the finish from it; the queries afterwards read and change nothing. Tests of a single
 * point go through WayTo, into the axes of each box, while bounds and spans use Reach, in the axes
 * of the world.
 */
#include "tools/art/course/Site.h"

#include <algorithm>
#include <cmath>

namespace Art {

// An entity turned about Y alone is not turned back here, because the constructor has already
// swapped its half sizes to match the world.
Vector3 Site::Ground::WayTo(const Vector3& point) const {
    const Vector3 way = point - Centre;
    return IsTurned() ? Engine::Space::Turn(Quaternion::Inverse(Engine::Space::Euler(Degrees)), way) : way;
}

// Adds up how far each turned half edge goes along each world axis. A half size of (3, 1, 3)
// turned by 45 degrees about Y reaches 2.12 + 2.12 = 4.24 m along X and Z.
Vector3 Site::Ground::Reach() const {
    if (!IsTurned()) return Half;
    const Quaternion turn = Engine::Space::Euler(Degrees);
    Vector3 reach;
    for (const Vector3& edge : {Vector3(Half.X, 0, 0), Vector3(0, Half.Y, 0), Vector3(0, 0, Half.Z)}) {
        const Vector3 part = Engine::Space::Turn(turn, edge);
        reach = reach + Vector3(std::abs(part.X), std::abs(part.Y), std::abs(part.Z));
    }
    return reach;
}

Site::Site(const Simulation::Map& map) {
    std::optional<float> water;
    std::optional<Vector3> finish;
    const auto add = [&](const Lockstep::Shape3D& shape, const Vector3& position, const Vector3& degrees,
                         bool isEntity) {
        Vector3 half = ToVector(shape.HalfExtents);
        // Entities are turned by quarters, and take their size along.
        if (isEntity && std::lround(degrees.Y / 90) % 2 != 0) std::swap(half.X, half.Z);
        // A half size of (5, 2, 0.25) is a wall, since 2 > 0.25, and gives no ground.
        if (shape.Kind != Lockstep::ShapeKind3D::Box || IsWall(half)) return;
        grounds_.push_back({position + ToVector(shape.Offset), half, degrees, isEntity});
    };
    for (const Lockstep::StaticCollider3D& collider : map.StaticColliders) {
        const Vector3 position = ToVector(collider.Position);
        // Triggers are no ground, but their tags below still count. When several colliders have
        // the same tag, the last one wins.
        if (!collider.IsTrigger) add(collider.Shape, position, ToVector(collider.Rotation), false);
        if (collider.Tag == "FinishArea") finish = position;
        if (collider.Tag == "DeadArea") water = position.Y + collider.Shape.HalfExtents.Y.ToFloat();
    }
    for (const auto& entity : map.Entities) {
        const auto& parts = dynamic_cast<const Components&>(*entity);
        // The checks for empty lists come first, because the later ones look at the first item.
        if (parts.Collider3D.empty() || parts.Transform3D.empty() || parts.Collider3D[0].IsTrigger ||
            TurnsOver(parts) || !parts.ItemPendulum.empty())
            continue;
        add(parts.Collider3D[0].Shape, ToVector(parts.Transform3D[0].Position),
            ToVector(parts.Transform3D[0].Rotation), true);
    }

    // The box starts inside out, so the first ground sets both corners. Without grounds it would
    // stay so, hence the reset before anything is derived from it.
    BoundingBox bounds(BoundingBox::MaxVector3, BoundingBox::MinVector3);
    for (const Ground& ground : grounds_) {
        bounds.Min = Vector3::Min(bounds.Min, ground.Centre - ground.Reach());
        bounds.Max = Vector3::Max(bounds.Max, ground.Centre + ground.Reach());
    }
    if (grounds_.empty()) bounds = {};
    centre_ = (bounds.Min + bounds.Max) / 2;
    half_ = bounds.Size() / 2;
    waterLevel_ = water.value_or(bounds.Min.Y - 4);
    finish_ = finish.value_or(Vector3(centre_.X, bounds.Max.Y, bounds.Max.Z));
}

Site::Span Site::SpanAt(float z) const {
    constexpr float reach = 25;  // metres, as deep as an island
    Span span{centre_.X, centre_.X, centre_.Y};
    bool isFirst = true;
    for (const Ground& ground : grounds_) {
        const Vector3 half = ground.Reach();
        // A ground with a half depth of 10 m at Z 100 counts for every `z` from 65 to 135.
        if (std::abs(ground.Centre.Z - z) > half.Z + reach) continue;
        const Span own{ground.Centre.X - half.X, ground.Centre.X + half.X, ground.Centre.Y + half.Y};
        // The first ground replaces the fallback, a span without width in the middle of the
        // course, which would otherwise widen the result.
        span = isFirst ? own
                       : Span{std::min(span.Left, own.Left), std::max(span.Right, own.Right),
                              std::max(span.Top, own.Top)};
        isFirst = false;
    }
    return span;
}

const Site::Ground* Site::GroundBelow(const Vector3& point) const {
    const Ground* highest = nullptr;
    for (const Ground& ground : grounds_) {
        const Vector3 way = ground.WayTo(point);
        if (std::abs(way.X) > ground.Half.X || std::abs(way.Z) > ground.Half.Z) continue;
        // The centimetre lets a point right on the surface count despite rounding.
        if (way.Y >= ground.Half.Y - 0.01f && (!highest || ground.Top() > highest->Top())) highest = &ground;
    }
    return highest;
}

// Each ground's box grows by the overhang and the radius. For a radius of 1 m and a half width of
// 3 m, the middle of the ball is in reach less than 4.85 m sideways, and from 1 m below the top to
// 6.1 m above it.
bool Site::IsWithinReach(const Vector3& centre, float radius) const {
    return std::ranges::any_of(grounds_, [&](const Ground& ground) {
        const Vector3 way = ground.WayTo(centre);
        const float reach = Overhang + radius, height = way.Y - ground.Half.Y;
        return std::abs(way.X) < ground.Half.X + reach && std::abs(way.Z) < ground.Half.Z + reach &&
               height < JumpHeight + radius && height > -radius;
    });
}

// Goes in steps of a quarter of `way`, so `way` must not be zero, or a ball within reach would
// stay there and the loop would not end.
Vector3 Site::MoveOutOfReach(Vector3 centre, const Vector3& way, float radius) const {
    while (IsWithinReach(centre, radius)) centre = centre + way * 0.25f;
    return centre;
}

}  // namespace Art
