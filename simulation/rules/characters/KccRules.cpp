#include "simulation/rules/characters/KccRules.h"

#include "platform/lockstep/numbers/FixedMath.h"
#include "simulation/model/systems/ObjectLayer.h"
#include "simulation/rules/characters/CharacterParts.h"
#include "simulation/rules/utilities/CallMemory.h"

namespace Simulation {
namespace {

using KccRules::Movement;
using KccRules::MovementType;
using Lockstep::Fixed;
using Lockstep::FixedVector3;
using Lockstep::Hit3D;
using Lockstep::FixedMath::Clamp;
using Lockstep::FixedMath::Lerp;

constexpr Fixed MaxVerticalSpeed = 20;
constexpr Fixed SmallestPenetration = Fixed::FromRaw(65);
constexpr std::size_t UsualHits = 64;

// Opposite to gravity.
FixedVector3 UpOf(const CharacterController3DConfig& config) {
    return -config.Gravity.Normalized();
}

// What a contact means to the foot.
struct FootContact {
    FixedVector3 Normal;
    Fixed Penetration;
};

FootContact TouchFoot(const FixedVector3& position, const Hit3D& hit,
                      const CharacterController3DConfig& config, bool useManifoldNormal) {
    if (useManifoldNormal) return {hit.Normal, hit.Penetration - config.Extent};
    FixedVector3 centre = position - hit.Point;
    const Fixed height = position.Y + config.Radius - hit.Point.Y;
    // Whatever is above the middle of the foot counts as a wall.
    centre.Y = height > 0 ? height : 0;
    // Right above the head there is a ceiling, in no direction from the foot.
    if (centre == FixedVector3::Zero) return {hit.Normal, hit.Penetration};
    const Fixed distance = centre.Length();
    const FixedVector3 normal = centre.Normalized();
    // The middle of the foot is inside.
    if (FixedVector3::Dot(hit.Normal, centre) < 0) return {-normal, config.Radius + distance};
    return {normal, config.Radius - distance};
}

void Correct(Movement& movement, const FootContact& contact) {
    const auto& [normal, penetration] = contact;
    FixedVector3& correction = movement.Correction;
    if (movement.ContactCount == 1) {
        correction = normal * penetration;
        return;
    }
    // Only adds what lies across the correction that there is already.
    const FixedVector3 way = correction.Normalized();
    const FixedVector3 across = FixedVector3::Cross(FixedVector3::Cross(way, normal), way).Normalized();
    const Fixed share = FixedVector3::Dot(normal, across);
    const Fixed length = Lockstep::FixedMath::Abs(share) > Fixed::Half
                             ? (penetration - FixedVector3::Dot(normal, correction)) / share
                             : penetration - correction.Length();
    if (length > 0) correction += across * length;
}

void LimitPlanarSpeed(FixedVector3& velocity, Fixed maxSpeed) {
    const FixedVector3 planar = velocity.Horizontal();
    if (planar.Length() <= maxSpeed) return;
    const FixedVector3 limited = planar.Normalized() * maxSpeed;
    velocity.X = limited.X;
    velocity.Z = limited.Z;
}

Fixed Brake(Fixed speed, Fixed share) {
    const Fixed left = Lerp(speed, 0, share);
    return Lockstep::FixedMath::Abs(left) < Below0_1 ? Fixed::Zero : left;
}

}  // namespace

void KccRules::Init(Frame& frame, MKcc& controller, Lockstep::AssetRef<CharacterController3DConfig> config) {
    controller._grounded = 0;
    controller.Velocity = {};
    SetConfig(frame, controller, config);
}

void KccRules::SetConfig(Frame& frame, MKcc& controller,
                         Lockstep::AssetRef<CharacterController3DConfig> config) {
    constexpr Lockstep::AssetGuid Default{4};
    if (!config) config = {Default};
    controller._config = config;
    const CharacterController3DConfig& values = Existing(frame.FindAsset(config));
    controller.MaxSpeed = values.MaxSpeed;
    controller.Impulse = values.BaseJumpImpulse;
    controller.Acceleration = values.Acceleration;
    controller.Braking = values.Braking;
}

void KccRules::Jump(MKcc& controller, bool ignoreGrounded, std::optional<Fixed> impulse) {
    if (controller._grounded != 1 && !ignoreGrounded) return;
    controller.Velocity.Y += impulse.value_or(controller.Impulse);
    controller._jumped = 1;
}

void KccRules::Move(Frame& frame, Lockstep::EntityRef entity, const Lockstep::Shape3D& shape,
                    const FixedVector3& direction, IMKCCCallbacks3D* callbacks, const MoveOptions& options) {
    auto& transform = TransformOf(frame, entity);
    MKcc& controller = ControllerOf(frame, entity);
    const Fixed deltaTime = options.DeltaTime.value_or(frame.DeltaTime());
    const Movement movement = ComputeRawMovement(frame, entity, shape, direction, callbacks, options);
    // A character that lands loses the speed with which something has thrown it up. Otherwise it would
    // tremble for a while.
    Fixed& lift = frame.Get<Lockstep::Body3D>(entity).Velocity.Y;
    if (movement.Grounded && lift > 0 && lift + controller.Velocity.Y < 0) lift = 0;
    ComputeRawSteer(frame, entity, movement, deltaTime);

    FixedVector3 step = controller.Velocity * deltaTime;
    if (movement.Penetration > SmallestPenetration) {
        const CharacterController3DConfig& config = ControllerConfigOf(frame, entity);
        FixedVector3 correction = movement.Correction;
        // Something that comes down on a character does not press it into the ground.
        if (movement.Grounded) correction.Y = Lockstep::FixedMath::Max(0, correction.Y);
        step += movement.Penetration > config.MaxPenetration ? correction
                                                             : correction * config.PenetrationCorrection;
    }
    transform.Position += step;
}

Movement KccRules::ComputeRawMovement(Frame& frame, Lockstep::EntityRef entity,
                                      const Lockstep::Shape3D& shape, const FixedVector3& direction,
                                      IMKCCCallbacks3D* callbacks, const MoveOptions& options) {
    const CharacterController3DConfig& config = ControllerConfigOf(frame, entity);
    const FixedVector3 position = TransformOf(frame, entity).Position;
    const FixedVector3 up = UpOf(config);
    MKcc& controller = ControllerOf(frame, entity);
    Movement movement;
    movement.Tangent = direction.Normalized();

    CallMemory<UsualHits * sizeof(Hit3D)> memory;
    std::pmr::vector<Hit3D> hits(&memory);
    hits.reserve(UsualHits);
    frame.Physics().Overlap(shape, position, options.LayerMask.value_or(config.Layers.Bits), hits);
    const int count = static_cast<int>(hits.size());
    controller.groundHit = {};
    const Lockstep::FrameList<Hit3D> triggers = frame.Heap().Resolve(frame.Get<Role>(entity).queryHits);
    triggers.Clear();
    if (count > 1) QuickSortOverlapPenetration(hits, 0, count - 1);

    const bool useManifoldNormal = options.UseManifoldNormal.value_or(config.UseManifoldNormal);
    FixedVector3 normals;
    int left = std::min(config.MaxContacts, count);
    for (int i = 0; left > 0 && i < count; ++i) {
        const Hit3D& hit = hits[i];
        if (hit.Entity == entity) continue;
        const FootContact contact = TouchFoot(position, hit, config, useManifoldNormal);
        const auto& [normal, penetration] = contact;
        if (hit.IsTrigger) {
            if (callbacks && penetration >= 0 && !HasSameTrigger(hit, {triggers.begin(), triggers.end()}))
                triggers.Add(hit);
            continue;
        }
        if (!hit.IsStatic() && frame.Has<Role>(hit.Entity)) {
            if (callbacks) callbacks->OnCharacterCollision3DRole(frame, entity, hit);
            continue;
        }
        const Fixed angle = FixedVector3::Angle(normal, up);
        if (penetration < 0) {
            if (movement.Grounded) break;
            if (angle <= config.MaxSlopeAngle) {
                controller.groundHit = hit;
                movement.Grounded = true;
                movement.GroundNormal = normal;
                break;
            }
            --left;
            continue;
        }
        if (callbacks && !callbacks->OnCharacterCollision3D(frame, entity, hit)) continue;
        --left;
        const bool isFirst = movement.ContactCount++ == 0;
        if (isFirst) {
            movement.NearestNormal = normal;
            movement.Penetration = penetration;
        }
        if (angle <= config.MaxSlopeAngle) {
            if (!movement.Grounded || isFirst) {
                movement.Tangent = (direction - normal * FixedVector3::Dot(normal, direction)).Normalized();
                movement.GroundNormal = normal;
            }
            controller.groundHit = hit;
            movement.Type = direction == FixedVector3::Zero ? MovementType::None : MovementType::Horizontal;
            movement.Grounded = true;
        } else if (angle.Raw < 90 && isFirst) {
            // This compares the raw number, not 90 degrees. So characters only slip when MaxSlopeAngle is
            // almost 0.
            const Fixed upwards = FixedVector3::Dot(normal, up);
            if (upwards > 0) {
                movement.SlopeTangent = (normal * upwards - up).Normalized();
                movement.Type = MovementType::SlopeFall;
            }
        }
        Correct(movement, contact);
        normals += normal;
    }
    const int contacts = movement.ContactCount;
    movement.AverageNormal = contacts < 2 ? normals
                                          : FixedVector3(Fixed::FromRaw(normals.X.Raw / contacts),
                                                         Fixed::FromRaw(normals.Y.Raw / contacts),
                                                         Fixed::FromRaw(normals.Z.Raw / contacts));
    return movement;
}

void KccRules::ComputeRawSteer(Frame& frame, Lockstep::EntityRef entity, const Movement& movement,
                               Fixed deltaTime) {
    MKcc& controller = ControllerOf(frame, entity);
    FixedVector3& velocity = controller.Velocity;
    const Fixed acceleration = controller.Acceleration * deltaTime, braking = controller.Braking * deltaTime;
    const bool hasJumped = controller._jumped == 1;
    controller._grounded = movement.Grounded;
    controller._jumped = 0;

    Fixed lowest = 0;
    switch (movement.Type) {
        case MovementType::None:
            velocity.X = Brake(velocity.X, braking);
            velocity.Z = Brake(velocity.Z, braking);
            if (!hasJumped) velocity.Y = Brake(velocity.Y, braking);
            break;
        case MovementType::FreeFall: {
            const CharacterController3DConfig& config = ControllerConfigOf(frame, entity);
            velocity.Y -= deltaTime * config.Gravity.Length();
            if (config.AirControl && movement.Tangent != FixedVector3::Zero) {
                velocity += movement.Tangent * acceleration;
            } else {
                velocity.X = Lerp(velocity.X, 0, braking);
                velocity.Z = Lerp(velocity.Z, 0, braking);
            }
            lowest = -MaxVerticalSpeed;
            break;
        }
        case MovementType::SlopeFall:
            velocity += movement.SlopeTangent * acceleration;
            lowest = -ControllerConfigOf(frame, entity).MaxSlopeSpeed;
            break;
        case MovementType::Horizontal: {
            const FixedVector3& tangent = movement.Tangent;
            velocity += tangent * acceleration;
            const Fixed speed = FixedVector3::Dot(velocity, tangent);
            velocity.X = Lerp(velocity.X, speed * tangent.X, braking);
            velocity.Z = Lerp(velocity.Z, speed * tangent.Z, braking);
            if (!hasJumped) velocity.Y = Lerp(velocity.Y, speed * tangent.Y, braking);
            if (speed > controller.MaxSpeed) velocity -= tangent * (speed - controller.MaxSpeed);
            return;
        }
    }
    LimitPlanarSpeed(velocity, controller.MaxSpeed);
    velocity.Y = Clamp(velocity.Y, lowest, MaxVerticalSpeed);
}

FixedVector3 KccRules::StopAtWalls(Frame& frame, Lockstep::EntityRef entity, const FixedVector3& from,
                                   const FixedVector3& to) {
    // In metres. Characters only move farther than this in a tick when they are put somewhere else.
    constexpr Fixed Farthest = 10;
    const Fixed radius = ControllerConfigOf(frame, entity).Radius;
    const FixedVector3 way = to - from;
    if (!way.IsLongerThan(radius) || way.IsLongerThan(Farthest)) return to;
    const FixedVector3 foot = FixedVector3::Up * radius;
    const auto hit = frame.Physics().CastLine(from + foot, to + foot, ObjectLayerMask::KccCollider);
    if (!hit) return to;
    const FixedVector3 direction = way.Normalized();
    const Fixed slant = -FixedVector3::Dot(hit->Normal, direction);
    const Fixed distance = FixedVector3::Distance(from + foot, hit->Point);
    const Fixed reach = radius - Below0_01;
    const Fixed back = slant > 0 ? reach / slant : distance;
    // Beside an edge, a character can be this near to the plane of the wall without touching the wall. It
    // goes on until it does. Otherwise it would hang there.
    return from + direction * Lockstep::FixedMath::Max(0, distance - (back < distance ? back : reach));
}

bool KccRules::HasSameTrigger(const Hit3D& hit, std::span<const Hit3D> hits) noexcept {
    return std::ranges::any_of(hits, [&](const Hit3D& other) {
        return other.IsTrigger && other.IsStatic() == hit.IsStatic() &&
               (hit.IsStatic() ? other.StaticCollider == hit.StaticCollider : other.Entity == hit.Entity);
    });
}

void KccRules::QuickSortOverlapPenetration(std::span<Hit3D> hits, int lo, int hi) noexcept {
    if (lo >= hi) return;
    const Fixed pivot = hits[hi].Penetration;
    int i = lo;
    for (int j = lo; j < hi; ++j)
        if (pivot < hits[j].Penetration) std::swap(hits[i++], hits[j]);
    std::swap(hits[i], hits[hi]);
    QuickSortOverlapPenetration(hits, lo, i - 1);
    QuickSortOverlapPenetration(hits, i + 1, hi);
}

}  // namespace Simulation
