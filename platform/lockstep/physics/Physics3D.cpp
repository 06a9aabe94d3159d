#include "platform/lockstep/physics/Physics3D.h"

#include <algorithm>
#include <tuple>

#include "platform/lockstep/frame/FrameBase.h"
#include "platform/lockstep/numbers/FixedMath.h"
#include "platform/lockstep/systems/BuiltInSignals.h"

namespace Lockstep {
namespace {

using FixedMath::Clamp;
using Motion = ContactSolver::Motion;

// A pair of colliders, in the order in which contacts are solved: what nobody can push comes last.
constexpr std::uint64_t IsFixed = std::uint64_t{1} << 63;
constexpr std::uint64_t IsStatic = std::uint64_t{1} << 62;

// Faster ones were put somewhere else, and did not push anybody on their way.
constexpr Fixed LongestPush{2};

constexpr int MaxParts = 32;
constexpr Fixed SmallestBody = Fixed::FromRaw(2048);

constexpr auto OrderOf(const Physics3D::Touch& touch) noexcept {
    return std::tuple(touch.Entity, touch.StaticCollider < 0, touch.StaticCollider, touch.Other,
                      static_cast<bool>(touch.IsTrigger));
}

constexpr FixedVector3 Linear(const Motion& motion) noexcept {
    return {Fixed::FromRaw(motion[0]), Fixed::FromRaw(motion[1]), Fixed::FromRaw(motion[2])};
}

bool IsSlow(const Motion& speed) noexcept {
    return std::ranges::all_of(speed,
                               [](std::int32_t part) { return std::abs(part) <= ContactSolver::RestSpeed; });
}

Fixed SizeOf(const Solid& solid) noexcept {
    return FixedMath::Max(solid.Size(), SmallestBody);
}

// Cut off where a body is as fast as it can be, so that no product leaves 64 bits.
constexpr std::int32_t ToSpeed(std::int64_t speed) noexcept {
    return static_cast<std::int32_t>(
        std::clamp<std::int64_t>(speed, -ContactSolver::MaxSpeed, ContactSolver::MaxSpeed));
}
constexpr std::int64_t Limit(Fixed value, int bits) noexcept {
    const std::int64_t limit = std::int64_t{1} << bits;
    return std::clamp(value.Raw, -limit, limit);
}

}  // namespace

void Physics3D::OnAdded(EntityRef entity, Collider3D& collider) {
    collider.HasPose = false;
    colliders_.Add(entity);
}

void Physics3D::AddForceAt(EntityRef entity, const FixedVector3& force, const FixedVector3& point) {
    if (const Transform3D* const transform = frame_.TryGet<Transform3D>(entity))
        AddForceAtLocal(entity, force, transform->ToLocal(point));
}

void Physics3D::AddForceAtLocal(EntityRef entity, const FixedVector3& force, const FixedVector3& point) {
    Body3D* const body = frame_.TryGet<Body3D>(entity);
    const Transform3D* const transform = frame_.TryGet<Transform3D>(entity);
    if (!body || !transform) return;
    const Collider3D* const collider = frame_.TryGet<Collider3D>(entity);
    const FixedVector3 arm = transform->Rotation * (collider ? point - collider->Shape.Offset : point);
    body->Force += force;
    body->Torque += FixedVector3::Cross(arm, force);
}

void Physics3D::DropForces() {
    for (const auto [entity, body] : frame_.Walk<Body3D>()) {
        body->ClearForce();
        body->ClearTorque();
    }
}

void Physics3D::SkipStep() {
    DropForces();
    colliders_.Gather(false);
}

void Physics3D::Step() {
    colliders_.Gather(true);
    std::vector<Member>& members = colliders_.Members();
    const int count = static_cast<int>(members.size());
    solver_.Begin(frame_.DeltaTime());
    ahead_.resize(members.size());
    pairs_.clear();
    events_.clear();

    for (int i = 0; i < count; ++i) Accelerate(members[i], i);
    DropForces();
    colliders_.UpdateBoxes();
    for (int i = 0; i < count; ++i) FindPairs(i);
    std::ranges::sort(pairs_);
    for (const std::uint64_t pair : pairs_) TouchPair(pair);

    solver_.SolveSpeeds();
    for (Member& member : members) {
        if (member.Mover < 0) continue;
        ContactSolver::Body& body = solver_.Bodies[member.Mover];
        if (member.IsSlow && IsSlow(body.Speed)) body.Speed = {};
        solver_.SetWay(body);
        LimitWay(member, body);
    }
    solver_.SolveWays();
    solver_.Bounce();
    for (int i = 0; i < count; ++i)
        if (members[i].Mover >= 0) Place(members[i], solver_.Bodies[members[i].Mover], i);
    colliders_.UpdateBoxes();
    Report();
}

void Physics3D::Accelerate(Member& member, int index) {
    Body3D* const body = frame_.TryGet<Body3D>(member.Entity);
    member.Body = body && body->IsActive ? body : nullptr;
    member.Mover = -1;
    ahead_[index] = member.Solid;
    if (!body) return;
    if (body->IsKinematic) body->Velocity = body->AngularVelocity = {};
    if (!member.Body || !body->IsDynamic() || !member.Solid.Exists()) return;

    const std::int64_t tick = frame_.DeltaTime().Raw;
    const std::int64_t gyration = std::max(member.Solid.Gyration().Raw, SmallestBody.Raw);
    const std::int64_t inverseMass = Limit(body->InverseMass, 22);
    const Fixed gravity = Clamp(body->GravityScale, -100, 100);
    const auto damp = [tick](std::int32_t speed, Fixed damping) {
        const std::int64_t left =
            Fixed::One.Raw - std::clamp<std::int64_t>((Limit(damping, 32) * tick) >> 16, 0, Fixed::One.Raw);
        return static_cast<std::int32_t>(speed * left / Fixed::One.Raw);
    };
    constexpr int Finer = ContactSolver::SpeedBits - 16;
    const auto push = [&](Fixed by) {
        const std::int64_t speed = (((Limit(by, 40) * tick) >> 16) * inverseMass) >> (16 - Finer);
        return Limit(Fixed::FromRaw(speed), 45);
    };

    ContactSolver::Body mover{};
    mover.Centre = member.Solid.Centre;
    mover.InverseMass = Fixed::FromRaw(inverseMass);
    mover.Friction = Clamp(body->Friction, 0, 4);
    mover.Restitution = Clamp(body->Restitution, 0, 1);
    mover.Tolerance = FixedMath::Min(body->GravityScale == 0 ? Tolerance : WeightTolerance,
                                     Fixed::FromRaw(SizeOf(member.Solid).Raw / 4));
    const FixedVector3& down = frame_.Simulation().Gravity;
    int axis = 0;
    for (const Fixed FixedVector3::*const part : {&FixedVector3::X, &FixedVector3::Y, &FixedVector3::Z}) {
        mover.Speed[axis] = ToSpeed(Limit(body->Velocity.*part, 40) << Finer);
        if (!body->LocksRotation)
            mover.Speed[axis + 3] =
                ToSpeed((Limit(body->AngularVelocity.*part, 34) * gyration) >> (16 - Finer));
        ++axis;
    }
    member.IsSlow = IsSlow(mover.Speed);
    axis = 0;
    for (const Fixed FixedVector3::*const part : {&FixedVector3::X, &FixedVector3::Y, &FixedVector3::Z}) {
        const std::int64_t fall = (Limit(down.*part * gravity, 32) * tick) >> (16 - Finer);
        mover.Speed[axis] =
            damp(ToSpeed(mover.Speed[axis] + fall + push(body->Force.*part)), body->LinearDamping);
        if (!body->LocksRotation) {
            const std::int64_t turn = (push(body->Torque.*part) << 16) / gyration;
            mover.Speed[axis + 3] = damp(ToSpeed(mover.Speed[axis + 3] + turn), body->AngularDamping);
        }
        ++axis;
    }
    if (!body->LocksRotation) mover.Turning = (std::int64_t{1} << 40) / gyration;

    // Contacts are looked for where the body would go, at most by its own size.
    solver_.SetWay(mover);
    const FixedVector3 way = Linear(mover.Way);
    const Fixed length = way.Length(), size = SizeOf(member.Solid);
    if (length > size) {
        const FixedVector3 part = Times(DirectionOf(way), size);
        mover.Way = {static_cast<std::int32_t>(part.X.Raw), static_cast<std::int32_t>(part.Y.Raw),
                     static_cast<std::int32_t>(part.Z.Raw)};
    }
    if (!ahead_[index].Move(Linear(mover.Way))) return;
    member.Mover = static_cast<int>(solver_.Bodies.size());
    solver_.Bodies.push_back(mover);
    colliders_.BoxOf(index) = ahead_[index].Around;
}

void Physics3D::FindPairs(int index) {
    const std::vector<Member>& members = colliders_.Members();
    const Member& member = members[index];
    if (!member.Body || !member.Solid.Exists() || member.Collider->IsDisabled || member.Collider->IsTrigger)
        return;
    const std::uint64_t first = std::uint64_t(index) << 32;
    colliders_.Find(
        colliders_.BoxOf(index).Widened(static_cast<std::int32_t>(Reach.Raw)), [&](int other, bool isStatic) {
            if (isStatic) {
                const StaticCollider3D& collider = *colliders_.FindStatic(other);
                if ((member.Mover >= 0 || collider.IsTrigger) &&
                    colliders_.Collide(member.Collider->Layer, collider.Layer.Index))
                    pairs_.push_back(IsFixed | IsStatic | first | static_cast<std::uint32_t>(other));
                return;
            }
            const Member& second = members[other];
            if (other == index || second.Collider->IsDisabled ||
                !colliders_.Collide(member.Collider->Layer, second.Collider->Layer))
                return;
            if (!second.Collider->IsTrigger) {
                if (member.Mover < 0 || (second.Mover >= 0 && other < index)) return;
                if (second.Mover >= 0) return pairs_.push_back(first | static_cast<std::uint32_t>(other));
            }
            pairs_.push_back(IsFixed | first | static_cast<std::uint32_t>(other));
        });
}

void Physics3D::TouchPair(std::uint64_t pair) {
    const std::vector<Member>& members = colliders_.Members();
    const int firstIndex = static_cast<int>(pair >> 32 & 0x3FFFFFFF),
              other = static_cast<int>(pair & UINT32_MAX);
    const Member& first = members[firstIndex];
    const Member* const second = pair & IsStatic ? nullptr : &members[other];
    const bool isTrigger =
        second ? static_cast<bool>(second->Collider->IsTrigger) : colliders_.FindStatic(other)->IsTrigger;
    Manifold manifold;
    if (!FindContacts(ahead_[firstIndex], second ? ahead_[other] : colliders_.StaticSolid(other),
                      isTrigger ? Fixed::FromRaw(1) : Reach, manifold))
        return;

    Event event{{first.Entity, second ? -1 : other, isTrigger, second ? second->Entity : EntityRef{}}, {}};
    if (isTrigger) return events_.push_back(event);
    // On the surface of the second one as it stands now.
    const FixedVector3 ahead = second ? ahead_[other].Centre - second->Solid.Centre : FixedVector3::Zero;
    event.Collision = {first.Entity,
                       event.Who.Other,
                       event.Who.StaticCollider,
                       0,
                       ToVector(manifold.Normal),
                       manifold.Contacts[0].Point - ahead,
                       manifold.Middle() - ahead};
    events_.push_back(event);
    if (second) {
        std::swap(event.Who.Entity, event.Who.Other);
        std::swap(event.Collision.Entity, event.Collision.Other);
        event.Collision.Normal = -event.Collision.Normal;
        events_.push_back(event);
    }
    solver_.AddContacts(
        manifold, first.Mover, second ? second->Mover : -1,
        second && second->Mover < 0 ? WayOf(*second, manifold.Middle(), first) : FixedVector3::Zero);
}

FixedVector3 Physics3D::WayOf(const Member& member, const FixedVector3& point,
                              const Member& pushed) const noexcept {
    const Transform3D& pose = member.Collider->Pose;
    if (pose == member.Left) return FixedVector3::Zero;
    const FixedVector3 way = point - member.Left.ToWorld(pose.ToLocal(point));
    const Direction direction = DirectionOf(way);
    const Fixed length = Along(way, direction);
    if (length > LongestPush) return FixedVector3::Zero;
    const Fixed followed = Along(pushed.Collider->Pose.Position - pushed.Left.Position, direction);
    return Times(direction, length - Clamp(followed, 0, length));
}

void Physics3D::LimitWay(const Member& member, ContactSolver::Body& body) const {
    const FixedVector3 way = Linear(body.Way);
    const Fixed length = way.Length(), size = SizeOf(member.Solid);
    if (length <= size || member.Collider->IsDisabled || member.Collider->IsTrigger) return;
    const int count =
        static_cast<int>(std::min<std::int64_t>((length.Raw + size.Raw - 1) / size.Raw, MaxParts));
    const Direction direction = DirectionOf(way);
    FixedVector3 reached;
    for (int part = 1; part <= count; ++part) {
        const FixedVector3 next = Times(direction, FixedMath::Min(size * part, length));
        Solid solid = member.Solid;
        if (!solid.Move(next) || IsBlocked(member, solid, body.Tolerance)) break;
        reached = next;
    }
    body.Way[0] = static_cast<std::int32_t>(reached.X.Raw);
    body.Way[1] = static_cast<std::int32_t>(reached.Y.Raw);
    body.Way[2] = static_cast<std::int32_t>(reached.Z.Raw);
}

bool Physics3D::IsBlocked(const Member& member, const Solid& solid, Fixed tolerance) const {
    bool isBlocked = false;
    const auto test = [&](const Solid& other, int layer, bool isTrigger) {
        Manifold manifold;
        isBlocked = isBlocked || (!isTrigger && colliders_.Collide(member.Collider->Layer, layer) &&
                                  FindContacts(solid, other, -tolerance, manifold));
    };
    colliders_.Find(solid.Around, [&](int index, bool isStatic) {
        if (isStatic) {
            const StaticCollider3D& collider = *colliders_.FindStatic(index);
            return test(colliders_.StaticSolid(index), collider.Layer.Index, collider.IsTrigger);
        }
        const Member& other = colliders_.Members()[index];
        if (&other != &member && !other.Collider->IsDisabled)
            test(other.Solid, other.Collider->Layer, other.Collider->IsTrigger);
    });
    return isBlocked;
}

void Physics3D::Place(Member& member, const ContactSolver::Body& body, int index) {
    Body3D& result = *member.Body;
    Fixed FixedVector3::*const parts[] = {&FixedVector3::X, &FixedVector3::Y, &FixedVector3::Z};
    constexpr int Finer = ContactSolver::SpeedBits - 16;
    for (int i = 0; i < 3; ++i) {
        result.Velocity.*parts[i] = Fixed::FromRaw(body.Speed[i] >> Finer);
        result.AngularVelocity.*parts[i] = Fixed::FromRaw((body.Speed[i + 3] * body.Turning) >> (24 + Finer));
    }
    if (body.Way == Motion{}) {
        colliders_.BoxOf(index) = member.Solid.Around;
        return;
    }

    Transform3D& transform = *member.Transform;
    transform.Position += Linear(body.Way);
    std::array<std::int64_t, 3> turn;  // half of it, in precise radians
    for (int i = 0; i < 3; ++i)
        turn[i] = Limit(Fixed::FromRaw((body.Way[i + 3] * body.Turning) >> 24), 18) << 13;
    if (turn != std::array<std::int64_t, 3>{}) {
        const FixedQuaternion& old = transform.Rotation;
        auto [x, y, z, w] =
            Precise::Normalise(std::array<std::int64_t, 4>{old.X.Raw, old.Y.Raw, old.Z.Raw, old.W.Raw});
        if ((x | y | z | w) == 0) w = Precise::One;
        const auto sum = [](std::int64_t a, std::int64_t b, std::int64_t c, std::int64_t d, std::int64_t e,
                            std::int64_t f) { return (a * b + c * d - e * f) >> 30; };
        const auto turned = Precise::Normalise(std::array<std::int64_t, 4>{
            x + sum(turn[0], w, turn[1], z, turn[2], y), y + sum(turn[1], w, turn[2], x, turn[0], z),
            z + sum(turn[2], w, turn[0], y, turn[1], x), w - sum(turn[0], x, turn[1], y, -turn[2], z)});
        transform.Rotation = {Precise::Round(turned[0]), Precise::Round(turned[1]), Precise::Round(turned[2]),
                              Precise::Round(turned[3])};
        // It turns about its middle, which need not be where its transform is.
        const FixedVector3 centre = member.Solid.Centre + Linear(body.Way);
        member.Solid = Solid::Make(member.Shape, transform);
        const FixedVector3 aside = centre - member.Solid.Centre;
        if (member.Solid.Exists() && aside != FixedVector3::Zero) {
            transform.Position += aside;
            if (!member.Solid.Move(aside)) member.Solid = {};
        }
    } else if (!member.Solid.Move(Linear(body.Way))) {
        member.Solid = {};
    }
    member.Collider->Pose = transform;
    colliders_.BoxOf(index) = member.Solid.Around;
}

void Physics3D::Report() {
    std::ranges::sort(events_, {}, [](const Event& event) { return OrderOf(event.Who); });
    before_.clear();
    FrameList<Touch> touches = frame_.Heap().TryResolve(record_.Touches);
    if (!touches) touches = frame_.Heap().Resolve(record_.Touches = frame_.Heap().AllocateList<Touch>(64));
    before_.assign(touches.begin(), touches.end());
    touches.Clear();
    for (const Event& event : events_) touches.Add(event.Who);

    const BuiltInSignals& signals = frame_.BuiltIn();
    const auto exist = [&](const Touch& touch) {
        return frame_.Exists(touch.Entity) &&
               (touch.StaticCollider < 0 ? frame_.Exists(touch.Other)
                                         : colliders_.FindStatic(touch.StaticCollider) != nullptr);
    };
    const auto triggerOf = [](const Touch& touch) {
        return Trigger3D{touch.Entity, touch.Other, touch.StaticCollider, 0};
    };
    auto old = before_.begin();
    const auto leave = [&](const Touch& touch) {
        if (touch.IsTrigger && exist(touch)) signals.OnTriggerExit3D(triggerOf(touch));
    };
    for (const Event& event : events_) {
        const Touch& touch = event.Who;
        while (old != before_.end() && OrderOf(*old) < OrderOf(touch)) leave(*old++);
        const bool isNew = old == before_.end() || OrderOf(touch) < OrderOf(*old);
        if (!isNew) ++old;
        if (isNew && exist(touch)) {
            if (touch.IsTrigger)
                signals.OnTriggerEnter3D(triggerOf(touch));
            else
                signals.OnCollisionEnter3D(event.Collision);
        }
        if (!exist(touch)) continue;
        if (touch.IsTrigger)
            signals.OnTrigger3D(triggerOf(touch));
        else
            signals.OnCollision3D(event.Collision);
    }
    while (old != before_.end()) leave(*old++);
}

}  // namespace Lockstep
