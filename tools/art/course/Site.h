#pragma once

#include <optional>
#include <span>
#include <string>
#include <vector>

#include "base/geometry/BoundingBox.h"
#include "platform/engine/scene/Space.h"
#include "platform/lockstep/numbers/Floats.h"
#include "simulation/model/assets/Map.h"
#include "simulation/model/prototypes/FlatEntityPrototypeContainer.h"

namespace Art {

using Engine::Quaternion;
using Engine::Vector3;
using Engine::Vector4;
using Varnis::Geometry::BoundingBox;

// The components of an entity as designers wrote them, a list for each kind with one item or none.
using Components = Simulation::FlatEntityPrototypeContainer;

// Whether an entity turns over, as the sails of a mill do. Nobody can stand on it.
inline bool TurnsOver(const Components& parts) {
    return !parts.ItemRotate.empty() && parts.ItemRotate[0].axis.Y == 0;
}

// The grounds of a map, and which places players can reach from them. All lengths are in metres.
class Site {
public:
    // Something on which one can stand. `Half` is half its size.
    struct Ground {
        Vector3 Centre;
        Vector3 Half;
        Vector3 Degrees;
        bool IsEntity;  // it may move or go

        float Top() const { return Centre.Y + Half.Y; }
        float TopAt(const Vector3& point) const { return point.Y - (WayTo(point).Y - Half.Y); }
        bool IsSlope() const { return Degrees.X != 0 || Degrees.Z != 0; }
        // Whether the axes of its size differ from those of the world.
        bool IsTurned() const { return IsSlope() || (!IsEntity && Degrees.Y != 0); }
        // From the middle of the ground to a point, in the axes of its size.
        Vector3 WayTo(const Vector3& point) const;
        // Half the size of the box around the ground, in the axes of the world.
        Vector3 Reach() const;
    };

    explicit Site(const Simulation::Map& map);

    const std::vector<Ground>& Grounds() const noexcept { return grounds_; }
    // The sea is everywhere.
    float WaterLevel() const noexcept { return waterLevel_; }

    // The box around all grounds: its middle, and half its size.
    const Vector3& Centre() const noexcept { return centre_; }
    const Vector3& Half() const noexcept { return half_; }

    // The middle of the finish, or the far end of a course without one.
    const Vector3& Finish() const noexcept { return finish_; }

    // The left and the right edge of the course and its highest ground, from 25 m before `z` to 25 m behind
    // it.
    struct Span {
        float Left, Right, Top;
    };
    Span SpanAt(float z) const;

    // The ground on which somebody at this point stands, or would land. Null for the water.
    const Ground* GroundBelow(const Vector3& point) const;

    // How high a head gets above the ground with two jumps, and how far a body leans over an edge.
    static constexpr float JumpHeight = 5.1f;
    static constexpr float Overhang = 0.85f;
    // Whether a player who has not fallen off the ground can touch a ball of that radius.
    bool IsWithinReach(const Vector3& centre, float radius) const;
    // Moves the middle of a ball along `way`, a level direction, until nobody can touch the ball.
    Vector3 MoveOutOfReach(Vector3 centre, const Vector3& way, float radius) const;

private:
    std::vector<Ground> grounds_;
    float waterLevel_;
    Vector3 centre_;
    Vector3 half_;
    Vector3 finish_;
};

// A slab is a wall when it is higher than it is deep.
constexpr bool IsWall(const Vector3& half) {
    return half.Y > std::min(half.X, half.Z);
}

}  // namespace Art
