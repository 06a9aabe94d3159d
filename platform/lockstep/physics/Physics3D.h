#pragma once

#include <optional>
#include <vector>

#include "platform/lockstep/memory/FrameHeap.h"
#include "platform/lockstep/physics/ColliderIndex.h"
#include "platform/lockstep/physics/ContactSolver.h"

namespace Lockstep {

// Moves the bodies of a frame and finds out what touches what. FrameBase::Physics gives it.
//
// All that lasts lies in the frame: the bodies, the poses of their colliders, and which of them touch. This
// object itself keeps only what makes the answers quick.
//
// The world reaches 4096 metres from its origin in each direction. What lies outside touches nothing, and no
// part of a shape is more than 2048 metres from its middle. Within these limits, no number overflows.
class Physics3D {
public:
    // How far bodies with a GravityScale of 0 may overlap others before they are moved apart; small ones
    // less. Such bodies belong to characters, which move by their own rules. While those rules let them
    // overlap walls and ground by less than this, the physics does not push against them. The overlap that is
    // left lets characters notice what hits them.
    static constexpr Fixed Tolerance = Fixed::FromRaw(4096);
    // The same for all other bodies, which should not sink into the ground.
    static constexpr Fixed WeightTolerance = Fixed::FromRaw(512);
    // Colliders that are nearer to each other than this touch.
    static constexpr Fixed Reach = Fixed::FromRaw(655);

    // Two colliders that touched in the last step, as one of them sees it.
    struct Touch {
        EntityRef Entity;
        std::int32_t StaticCollider;  // negative for an entity
        Bool32 IsTrigger;
        EntityRef Other;        // none for a static collider
        std::int64_t Pressure;  // see ContactSolver
    };
    // The part of the state that belongs to no component. It lies in the frame.
    struct Record {
        ListHandle<Touch> Touches;
        std::uint32_t Unused;
    };

    Physics3D(FrameBase& frame, Record& record) : frame_(frame), record_(record), colliders_(frame) {}

    // --- Questions ---
    // Questions find colliders where the last step left them, but enabled or disabled as they are now.
    // `layers` has a bit for each layer that counts.

    // Replaces `hits` by all that the shape, unrotated, touches at this position: static colliders by their
    // index, then entities by theirs. Each comes once, with a point on its surface, the normal from there to
    // the shape, and how deep the shape is in it.
    void Overlap(const Shape3D& shape, const FixedVector3& position, std::int32_t layers,
                 std::pmr::vector<Hit3D>& hits) const {
        colliders_.Overlap(shape, position, layers, hits);
    }
    // What a line meets first, if anything. It passes through triggers, and through colliders in which it
    // begins.
    std::optional<Hit3D> CastLine(const FixedVector3& from, const FixedVector3& to,
                                  std::int32_t layers) const {
        return colliders_.CastLine(from, to, layers);
    }
    // Null when the map has no static collider of that index.
    const StaticCollider3D* FindStatic(int index) const { return colliders_.FindStatic(index); }

    // --- For listeners of collisions and triggers, and only until the step is over ---
    // How fast a collider moves at `point`, in metres a second, by its way as well as by its turning. Zero
    // for a collider that was put somewhere else.
    FixedVector3 VelocityAt(EntityRef entity, const FixedVector3& point);

    // --- Forces that may also turn a body. An entity without a body ignores them. ---
    void AddForceAt(EntityRef entity, const FixedVector3& force, const FixedVector3& point);
    // `point` is in the entity's own space, `force` in that of the world.
    void AddForceAtLocal(EntityRef entity, const FixedVector3& force, const FixedVector3& point);

    // --- For PhysicsSystem3D ---
    // Moves all bodies by a tick, then raises the signals for collisions and triggers: sorted by entity, and
    // for each entity, static colliders before other entities. A new contact raises the signal for its
    // beginning and the one for every tick. Entities that are destroyed meanwhile are left out.
    void Step();
    // Call it in place of Step while the system is off.
    void SkipStep();

    // --- For the frame ---
    void OnAdded(EntityRef entity, Collider3D& collider);
    // Call one of these after the frame's memory was replaced: Forget when its assets were replaced, too.
    void Forget() noexcept { colliders_.Forget(); }
    void ForgetEntities() noexcept { colliders_.ForgetEntities(); }

private:
    using Member = ColliderIndex::Member;
    struct Event {
        Touch Who;
        int Collision;  // in `collisions_`; -1 for a trigger
        int Contacts;   // in the solver; -1 for a trigger
    };

    FrameList<Touch> Touches();
    void DropForces();
    // The body as it would move without any contact.
    ContactSolver::Body Accelerate(const Solid& solid, const Body3D& body) const noexcept;
    void Start(Member& member, int index);
    void FindPairs(int index);
    void TouchPair(std::uint64_t pair);
    std::int64_t LastPressure(const Member& member, const Touch& touch) const noexcept;
    // How far the point of a collider has moved since the last step, without the part by which the `pushed`
    // body has moved along already.
    FixedVector3 WayOf(const Member& member, const FixedVector3& point, const Member& pushed) const noexcept;
    // Moves a body that would cross more than its own size in parts, and ends before the first obstacle.
    void LimitWay(const Member& member, ContactSolver::Body& body) const;
    bool IsBlocked(const Member& member, const Solid& solid, Fixed tolerance) const;
    void Place(Member& member, const ContactSolver::Body& body, int index);
    void Report();

    FrameBase& frame_;
    Record& record_;
    mutable ColliderIndex colliders_;

    // The fields from here on are kept for their memory.
    ContactSolver solver_;
    std::vector<Solid> ahead_;  // where the members would be after this tick
    std::vector<std::uint64_t> pairs_;
    std::vector<Event> events_;
    std::vector<Collision3D> collisions_;
    std::vector<Touch> before_;  // the touches of the last step, in their order
};

}  // namespace Lockstep
