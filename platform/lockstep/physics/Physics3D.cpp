/*
 * Advances the bodies of a frame by one tick and reports what touches what. Step first gives each
 * dynamic body a mover in the solver, with forces, gravity and damping applied, and a solid at the
 * place it would reach. Pairs found among those solids become contacts; the solver then corrects
 * speeds and ways, and Place writes the result back to components, solids and boxes. Report
 * compares the sorted touches with those of the step before and raises the signals. Members,
 * movers, pairs and events refer to each other by index, so the phases only work in this order.
 */
#include "platform/lockstep/physics/Physics3D.h"

#include <algorithm>
#include <bit>
#include <tuple>

#include "platform/lockstep/frame/FrameBase.h"
#include "platform/lockstep/numbers/FixedMath.h"
#include "platform/lockstep/systems/BuiltInSignals.h"

namespace Lockstep {
namespace {

using FixedMath::Clamp;
using Motion = ContactSolver::Motion;

// Bits of a pair of colliders. Pairs are solved in the order of their numbers: what nobody can push comes
// last.
constexpr std::uint64_t IsFixed = std::uint64_t{1} << 63;
// Below the two flags, bits 32 to 61 hold the index of the first member and the low 32 bits the
// other index. Sorted as plain numbers, pairs of two movers come first, then those with an
// immovable entity or a trigger, then those with static colliders.
constexpr std::uint64_t IsStatic = std::uint64_t{1} << 62;

// In metres. What moves farther in a tick was put somewhere else, and pushes nobody on its way.
constexpr Fixed LongestPush{2};

// LimitWay tests at most this many steps of one body size. A body of size 0.5 thus gets no farther
// than 16 metres in a tick once its way is cut into parts.
constexpr int MaxParts = 32;
constexpr int UsualTouches = 8;  // of a collider in a crowd
// A 32nd of a metre. As a lower bound for sizes and gyrations it also keeps the divisions by them
// away from zero.
constexpr Fixed SmallestBody = Fixed::FromRaw(2048);

// False sorts before true, so static colliders precede entities. Pressure is left out on purpose:
// a touch has to compare equal to itself from the step before, whatever its pressure was.
constexpr auto OrderOf(const Physics3D::Touch& touch) noexcept {
    return std::tuple(touch.Entity, touch.StaticCollider < 0, touch.StaticCollider, touch.Other,
                      static_cast<bool>(touch.IsTrigger));
}

// Writes only the first three parts. The turning in the other three stays as it is.
void SetLinear(Motion& motion, const FixedVector3& way) noexcept {
    for (int i = 0; i < 3; ++i) motion[i] = static_cast<std::int32_t>((way.*Parts[i]).Raw);
}

// How many fraction bits the solver's speeds have more than those of a frame.
constexpr int Finer = ContactSolver::SpeedBits - 16;
constexpr std::int32_t ToSpeed(std::int64_t speed) noexcept {
    return static_cast<std::int32_t>(
        std::clamp<std::int64_t>(speed, -ContactSolver::MaxSpeed, ContactSolver::MaxSpeed));
}

// In metres a second. Slower than this at the beginning and at the end of a tick, a body stands still.
constexpr Fixed RestSpeed = Fixed::FromRaw(655);

bool IsSlow(const FixedVector3& speed) noexcept {
    return std::ranges::all_of(Parts, [&](auto part) { return FixedMath::Abs(speed.*part) <= RestSpeed; });
}
// The last three parts are turning speeds multiplied by the gyration, so all six are metres a
// second and one limit fits them.
bool IsSlow(const Motion& speed) noexcept {
    return std::ranges::all_of(speed,
                               [](std::int32_t part) { return std::abs(part) >> Finer <= RestSpeed.Raw; });
}

Fixed SizeOf(const Solid& solid) noexcept {
    return FixedMath::Max(solid.Size(), SmallestBody);
}

// A frame can hold any number. Cut off like this, no product needs more than 64 bits.
constexpr std::int64_t Limit(std::int64_t value, int bits) noexcept {
    // The bound is on the raw number: 22 bits allow raw values up to 4194304, which is 64 as a
    // Fixed.
    const std::int64_t limit = std::int64_t{1} << bits;
    return std::clamp(value, -limit, limit);
}
constexpr std::int64_t Limit(Fixed value, int bits) noexcept {
    return Limit(value.Raw, bits);
}

// How far a point on something has moved while that went from one pose to the other.
FixedVector3 WaySince(const Transform3D& before, const Transform3D& now, const FixedVector3& point) noexcept {
    // Takes the point into the space of the pose now and back out through the pose before. If
    // something unrotated went from x = 1 to x = 3, the point at 3.5 was at 1.5 and has moved by
    // 2. Equal poses give exactly zero, free of rounding.
    return now == before ? FixedVector3::Zero : point - before.ToWorld(now.ToLocal(point));
}

// Turns a rotation further, by small angles as between two ticks. `half` is half of each angle about the axes
// of the world, in precise radians.
FixedQuaternion Turn(const FixedQuaternion& rotation, const std::array<std::int64_t, 3>& half) noexcept {
    auto [x, y, z, w] = Precise::Normalise(
        std::array<std::int64_t, 4>{rotation.X.Raw, rotation.Y.Raw, rotation.Z.Raw, rotation.W.Raw});
    if ((x | y | z | w) == 0) w = Precise::One;
    // This is the quaternion product of (half, 1) and the rotation, in numbers with 30 fraction
    // bits. Taking the real part of the small turn as 1 makes the result slightly too long, which
    // the second Normalise corrects.
    const auto turned = Precise::Normalise(std::array<std::int64_t, 4>{
        x + ((half[0] * w + half[1] * z - half[2] * y) >> 30),
        y + ((half[1] * w + half[2] * x - half[0] * z) >> 30),
        z + ((half[2] * w + half[0] * y - half[1] * x) >> 30),
        w - ((half[0] * x + half[1] * y + half[2] * z) >> 30),
    });
    return {Precise::Round(turned[0]), Precise::Round(turned[1]), Precise::Round(turned[2]),
            Precise::Round(turned[3])};
}

}  // namespace

void Physics3D::OnAdded(EntityRef entity, Collider3D& collider) {
    collider.HasPose = false;
    colliders_.Add(entity);
    // Each new collider reserves memory for what it will touch, so that later ticks need none.
    Touches().Reserve(frame_.Count<Collider3D>() * UsualTouches);
}

// The list is reached through its handle in the frame's record each time. If the handle leads to
// no list, a new one is made and its handle stored.
FrameList<Physics3D::Touch> Physics3D::Touches() {
    FrameHeap& heap = frame_.Heap();
    if (!heap.TryResolve(record_.Touches)) record_.Touches = heap.AllocateList<Touch>();
    return heap.Resolve(record_.Touches);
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
    // The arm starts at the shape's offset, since the body turns about that and not about its
    // transform. With an offset of (0, 1, 0), a force at the local point (0, 1, 0) gives no
    // torque. The arm is rotated because `force` is in world space.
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

// Forces are dropped here too, or all that was added while the system is off would act at once in
// the next Step.
void Physics3D::SkipStep() {
    DropForces();
    colliders_.Gather(false);
}

void Physics3D::Step() {
    colliders_.Gather(true);
    std::vector<Member>& members = colliders_.Members();
    const int count = static_cast<int>(members.size());
    // Room for more colliders than there are, so that not every new one takes memory.
    const std::size_t room = std::bit_ceil(members.size());
    solver_.Begin(frame_.DeltaTime(), room);
    ahead_.resize(members.size());
    pairs_.clear();
    events_.clear();
    collisions_.clear();
    pairs_.reserve(room * ContactSolver::UsualContacts);
    // Twice as many events as contacts, because a collision of two entities is recorded once for
    // each of them.
    events_.reserve(room * ContactSolver::UsualContacts * 2);
    collisions_.reserve(events_.capacity());
    before_.reserve(events_.capacity());
    const FrameList<Touch> touches = Touches();
    // A copy is needed: Report clears the list in the frame and refills it, but still has to
    // compare with the old touches.
    before_.assign(touches.begin(), touches.end());

    // Members and old touches are both sorted by entity, so one pass finds where the touches of
    // each member begin. LastPressure relies on this.
    int touch = 0;
    for (int i = 0; i < count; ++i) {
        while (touch < touches.Count() && before_[touch].Entity < members[i].Entity) ++touch;
        members[i].FirstTouch = touch;
        Start(members[i], i);
    }
    // Start has used the forces by now. Dropping them before Report means that forces added by
    // listeners are kept for the next tick.
    DropForces();
    colliders_.UpdateBoxes();
    for (int i = 0; i < count; ++i) FindPairs(i);
    // Sorting makes the order of solving independent of the order in which Find came upon the
    // neighbours.
    std::ranges::sort(pairs_);
    for (const std::uint64_t pair : pairs_) TouchPair(pair);

    solver_.SolveSpeeds();
    for (Member& member : members) {
        if (member.Mover < 0) continue;
        ContactSolver::Body& body = solver_.Bodies[member.Mover];
        // Gravity gives even a resting body some speed each tick. If contacts have taken that away
        // again, the small remainder is cleared before it becomes a way, so the body doesn't
        // creep.
        if (member.WasSlow && IsSlow(body.Speed)) body.Speed = {};
        solver_.SetWay(body);
        LimitWay(member, body);
    }
    solver_.SolveWays();
    solver_.Bounce();
    for (int i = 0; i < count; ++i)
        if (members[i].Mover >= 0) Place(members[i], solver_.Bodies[members[i].Mover], i);
    // Place has changed the boxes. They are updated before Report, so that listeners who ask
    // questions find the colliders in their new places.
    colliders_.UpdateBoxes();
    Report();
}

ContactSolver::Body Physics3D::Accelerate(const Solid& solid, const Body3D& body) const noexcept {
    const std::int64_t tick = frame_.DeltaTime().Raw;
    const std::int64_t gyration =
        body.LocksRotation ? SmallestBody.Raw : std::max(solid.Gyration().Raw, SmallestBody.Raw);
    ContactSolver::Body result{};
    result.Centre = solid.Centre;
    result.InverseMass = Fixed::FromRaw(Limit(body.InverseMass, 22));
    // One divided by the gyration, with 24 fraction bits. A gyration of 0.5 is 32768 raw and gives
    // 2^25, which stands for 2. Zero keeps the body from turning at all.
    result.Turning = body.LocksRotation ? 0 : (std::int64_t{1} << 40) / gyration;
    result.Friction = Clamp(body.Friction, 0, 4);
    result.Restitution = Clamp(body.Restitution, 0, 1);
    // The quarter of the size only matters for bodies without gravity: SmallestBody makes it at
    // least 512 raw, which equals WeightTolerance. A weightless body of size 0.125 gets 2048 raw
    // instead of 4096.
    result.Tolerance = FixedMath::Min(body.GravityScale == 0 ? Tolerance : WeightTolerance,
                                      Fixed::FromRaw(SizeOf(solid).Raw / 4));

    // Force times tick times inverse mass, as a speed with the solver's fraction bits. The final
    // limit of 45 bits leaves room for the shift by 16 that `twist` applies.
    const auto pushed = [&](Fixed force) {
        const std::int64_t impulse = (Limit(force, 40) * tick) >> 16;
        return Limit((impulse * result.InverseMass.Raw) >> (16 - Finer), 45);
    };
    // Keeps the share 1 - damping * tick of the speed, held between 0 and 1. At 60 ticks a second,
    // a damping of 3 leaves about 0.95, and one of 90 stops the body instead of reversing it. The
    // division rounds towards zero, so both directions are damped alike.
    const auto damped = [tick](std::int64_t speed, Fixed damping) {
        const std::int64_t left = Fixed::One.Raw - ((Limit(damping, 32) * tick) >> 16);
        return static_cast<std::int32_t>(ToSpeed(speed) * std::clamp<std::int64_t>(left, 0, Fixed::One.Raw) /
                                         Fixed::One.Raw);
    };
    const FixedVector3 gravity = frame_.Simulation().Gravity * Clamp(body.GravityScale, -100, 100);
    for (int i = 0; i < 3; ++i) {
        const std::int64_t fall = (Limit(gravity.*Parts[i], 32) * tick) >> (16 - Finer);
        const std::int64_t speed = Limit(body.Velocity.*Parts[i], 40) << Finer;
        result.Speed[i] = damped(speed + fall + pushed(body.Force.*Parts[i]), body.LinearDamping);
        if (body.LocksRotation) continue;
        // The solver's turning speed is the angular velocity times the gyration: 2 radians a
        // second at a gyration of 0.5 become 1 metre a second. Place turns it back by means of
        // Turning.
        const std::int64_t turn = (Limit(body.AngularVelocity.*Parts[i], 34) * gyration) >> (16 - Finer);
        const std::int64_t twist = (pushed(body.Torque.*Parts[i]) << 16) / gyration;
        result.Speed[i + 3] = damped(turn + twist, body.AngularDamping);
    }
    return result;
}

// Prepares a member for the tick. Without a mover it keeps its present solid as the one ahead, and
// the solver treats it as immovable.
void Physics3D::Start(Member& member, int index) {
    Body3D* const body = frame_.TryGet<Body3D>(member.Entity);
    member.Body = body && body->IsActive ? body : nullptr;
    member.Mover = -1;
    ahead_[index] = member.Solid;
    if (!member.Body) return;
    if (body->IsKinematic) body->Velocity = body->AngularVelocity = {};
    if (!body->IsDynamic() || !member.Solid.Exists()) return;

    // Measured before gravity and forces are added, so that a body lying on the ground counts as
    // slow.
    member.WasSlow = IsSlow(body->Velocity) && IsSlow(body->AngularVelocity * member.Solid.Gyration());
    ContactSolver::Body mover = Accelerate(member.Solid, *body);
    // Contacts are looked for where the body would go, at most by its own size.
    solver_.SetWay(mover);
    const FixedVector3 way = mover.LinearWay();
    const Fixed size = SizeOf(member.Solid);
    if (way.IsLongerThan(size)) SetLinear(mover.Way, Times(DirectionOf(way), size));
    Solid ahead = member.Solid;
    // If the solid can't be moved there, the body gets no mover and stays where it is for this
    // tick.
    if (!ahead.Move(mover.LinearWay())) return;
    ahead_[index] = ahead;
    colliders_.BoxOf(index) = ahead.Around;
    member.Mover = static_cast<int>(solver_.Bodies.size());
    solver_.Bodies.push_back(mover);
}

// Only enabled colliders that have an active body and are no triggers look for partners. Two
// triggers therefore never meet, and a collider without a body is only ever the second of a pair.
void Physics3D::FindPairs(int index) {
    const std::vector<Member>& members = colliders_.Members();
    const Member& member = members[index];
    if (!member.Body || !member.Solid.Exists() || member.Collider->IsDisabled || member.Collider->IsTrigger)
        return;
    const std::uint64_t first = std::uint64_t(index) << 32;
    // Widened because colliders count as touching across a gap smaller than Reach, when their
    // boxes need not overlap yet.
    colliders_.Find(
        colliders_.BoxOf(index).Widened(static_cast<std::int32_t>(Reach.Raw)), [&](int other, bool isStatic) {
            if (isStatic) {
                const StaticCollider3D& collider = *colliders_.FindStatic(other);
                // Without a mover there is nothing to push, so such a body is only paired with
                // static triggers.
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
                // Two movers find each other from both sides; only the one with the lower index
                // records the pair. A mover and an immovable collider are recorded by the mover
                // alone.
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
    // A trigger needs true contact: with a reach of one raw unit, the smallest gap a Fixed can
    // hold is already too far.
    if (!FindContacts(ahead_[firstIndex], second ? ahead_[other] : colliders_.StaticSolid(other),
                      isTrigger ? Fixed::FromRaw(1) : Reach, manifold))
        return;

    Event event{
        {first.Entity, second ? -1 : other, isTrigger, second ? second->Entity : EntityRef{}, 0}, -1, -1};
    if (isTrigger) return events_.push_back(event);
    // The points lie on the surface of the second collider as it stands now.
    const FixedVector3 ahead = second ? ahead_[other].Centre - second->Solid.Centre : FixedVector3::Zero;
    // Start moves solids ahead without turning them, so subtracting the difference of the centres
    // brings the points back to the present solid.
    Collision3D collision{first.Entity,
                          event.Who.Other,
                          event.Who.StaticCollider,
                          0,
                          ToVector(manifold.Normal),
                          manifold.Contacts[0].Point - ahead,
                          manifold.Middle() - ahead};
    event.Contacts = solver_.AddContacts(
        manifold, first.Mover, second ? second->Mover : -1,
        second && second->Mover < 0 ? WayOf(*second, manifold.Middle(), first) : FixedVector3::Zero,
        LastPressure(first, event.Who));
    const auto add = [&] {
        event.Collision = static_cast<int>(collisions_.size());
        collisions_.push_back(collision);
        events_.push_back(event);
    };
    add();
    if (!second) return;
    // The second entity gets the same collision as seen from its side, with the normal reversed.
    // Both events keep the same contacts, so Report gives both the same pressure.
    std::swap(event.Who.Entity, event.Who.Other);
    std::swap(collision.Entity, collision.Other);
    collision.Normal = -collision.Normal;
    add();
}

// Gives the solver the pressure from the last step to start with, or 0 for a new touch.
std::int64_t Physics3D::LastPressure(const Member& member, const Touch& touch) const noexcept {
    for (std::size_t i = member.FirstTouch; i < before_.size() && before_[i].Entity == member.Entity; ++i)
        if (OrderOf(before_[i]) == OrderOf(touch)) return before_[i].Pressure;
    return 0;
}

FixedVector3 Physics3D::VelocityAt(EntityRef entity, const FixedVector3& point) {
    const std::vector<Member>& members = colliders_.Members();
    const auto member = std::ranges::lower_bound(members, entity, {}, &Member::Entity);
    const Collider3D* const collider = frame_.TryGet<Collider3D>(entity);
    // The collider is looked up in the frame anew, so one that a listener has removed gives zero.
    if (member == members.end() || member->Entity != entity || !collider) return FixedVector3::Zero;
    const FixedVector3 way = WaySince(member->Left, collider->Pose, point);
    return way.IsLongerThan(LongestPush) ? FixedVector3::Zero : way / frame_.DeltaTime();
}

FixedVector3 Physics3D::WayOf(const Member& member, const FixedVector3& point,
                              const Member& pushed) const noexcept {
    const FixedVector3 way = WaySince(member.Left, member.Collider->Pose, point);
    if (way == FixedVector3::Zero) return way;
    const Direction direction = DirectionOf(way);
    const Fixed length = Along(way, direction);
    if (length > LongestPush) return FixedVector3::Zero;
    // If a platform moved by 0.5 and the body on it has already gone 0.3 the same way, only 0.2 is
    // left to push. The clamp gives 0 to a body that went farther, and the full 0.5 to one that
    // went the other way.
    const Fixed followed = Along(pushed.Collider->Pose.Position - pushed.Left.Position, direction);
    return Times(direction, length - Clamp(followed, 0, length));
}

void Physics3D::LimitWay(const Member& member, ContactSolver::Body& body) const {
    const FixedVector3 way = body.LinearWay();
    const Fixed size = SizeOf(member.Solid);
    if (!way.IsLongerThan(size) || member.Collider->IsDisabled || member.Collider->IsTrigger) return;
    const Fixed length = way.Length();
    // Rounded up, so that the last part ends at the full length. A way of 1.2 at a size of 0.5 is
    // tested at 0.5, 1.0 and 1.2.
    const int count =
        static_cast<int>(std::min<std::int64_t>((length.Raw + size.Raw - 1) / size.Raw, MaxParts));
    const Direction direction = DirectionOf(way);
    FixedVector3 reached;
    for (int part = 1; part <= count; ++part) {
        const FixedVector3 next = Times(direction, FixedMath::Min(size * part, length));
        // Each part starts from the present solid, so rounding doesn't add up. The way ends at the
        // last free place, while the speed is left alone.
        Solid solid = member.Solid;
        if (!solid.Move(next) || IsBlocked(member, solid, body.Tolerance)) break;
        reached = next;
    }
    SetLinear(body.Way, reached);
}

// Only an overlap deeper than the tolerance blocks. Otherwise a body could not slide along the
// ground it rests on.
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
    for (int i = 0; i < 3; ++i) {
        member.Body->Velocity.*Parts[i] = Fixed::FromRaw(body.Speed[i] >> Finer);
        member.Body->AngularVelocity.*Parts[i] =
            Fixed::FromRaw((body.Speed[i + 3] * body.Turning) >> (24 + Finer));
    }
    // A body without a way keeps its transform and pose bit for bit.
    if (body.Way != Motion{}) {
        Transform3D& transform = *member.Transform;
        const FixedVector3 way = body.LinearWay();
        transform.Position += way;
        std::array<std::int64_t, 3> half;
        // The product is an angle with 16 fraction bits, limited to 4 radians. Shifting by 14
        // would give 30 fraction bits; shifting by 13 halves it as well. Half a radian, 32768,
        // becomes 2^28, which is 0.25.
        for (int i = 0; i < 3; ++i) half[i] = Limit((body.Way[i + 3] * body.Turning) >> 24, 18) << 13;
        if (half == std::array<std::int64_t, 3>{}) {
            member.Solid.Move(way);
        } else {
            // The body turns about its middle, which need not be where its transform is.
            const FixedVector3 centre = member.Solid.Centre + way;
            transform.Rotation = Turn(transform.Rotation, half);
            member.Solid = Solid::Make(member.Shape, transform);
            // Turning the transform swings an offset shape around it. Shifting both back puts the
            // middle where it belongs: with the middle 1 to the right of the transform, a quarter
            // turn would lift it to 1 above, and `aside` is then (1, -1, 0).
            const FixedVector3 aside =
                member.Solid.Exists() ? centre - member.Solid.Centre : FixedVector3::Zero;
            transform.Position += aside;
            member.Solid.Move(aside);
        }
        // A client that gets a copy of this frame would make the same solid.
        if (!IsInWorld(transform.Position) || !IsInWorld(member.Solid.Centre)) member.Solid = {};
        member.Collider->Pose = transform;
    }
    // Needed even if the body didn't move, since Start set the box to the place ahead.
    colliders_.BoxOf(index) = member.Solid.Around;
}

void Physics3D::Report() {
    // The merge below and the next Step both need this order. Collisions stay unsorted and are
    // found through the index in their event.
    std::ranges::sort(events_, {}, [](const Event& event) { return OrderOf(event.Who); });
    const FrameList<Touch> touches = Touches();
    touches.Clear();
    for (Event& event : events_) {
        if (event.Contacts >= 0) event.Who.Pressure = solver_.PressureOf(event.Contacts);
        touches.Add(event.Who);
    }

    const BuiltInSignals& signals = frame_.BuiltIn();
    // Asked again before each signal, because any listener may have destroyed one of the two.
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
    // Walks old and new touches side by side. With A and C before and B and C now, A leaves, B
    // enters, and C only gets the signal for every tick. Only triggers have a signal for leaving.
    for (const Event& event : events_) {
        const Touch& touch = event.Who;
        while (old != before_.end() && OrderOf(*old) < OrderOf(touch)) leave(*old++);
        const bool isNew = old == before_.end() || OrderOf(touch) < OrderOf(*old);
        if (!isNew) ++old;
        if (isNew && exist(touch)) {
            if (touch.IsTrigger)
                signals.OnTriggerEnter3D(triggerOf(touch));
            else
                signals.OnCollisionEnter3D(collisions_[event.Collision]);
        }
        if (!exist(touch)) continue;
        if (touch.IsTrigger)
            signals.OnTrigger3D(triggerOf(touch));
        else
            signals.OnCollision3D(collisions_[event.Collision]);
    }
    while (old != before_.end()) leave(*old++);
}

}  // namespace Lockstep
