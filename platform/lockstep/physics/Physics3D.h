#pragma once

#include <optional>
#include <vector>

#include "platform/lockstep/memory/FrameHeap.h"
#include "platform/lockstep/physics/ColliderIndex.h"
#include "platform/lockstep/physics/ContactSolver.h"

namespace Lockstep {

// Moves the bodies of a frame and knows what touches what. FrameBase::Physics gives it.
//
// All that lasts lies in the frame: the bodies, the poses of their colliders, and who touches whom. Beside
// it, this object keeps only what makes the answers quick.
//
// The world reaches 4096 metres from its origin in each direction. What lies outside touches nothing, and no
// part of a shape is more than 2048 metres from its middle. Within these limits, no number does harm.
class Physics3D {
public:
    // How far bodies without weight may overlap others before they are moved apart, small ones less. They
    // belong to characters, who move by themselves: as long as those keep a smaller distance to walls and
    // ground than this, the two do not push against each other. By what is left of an overlap, characters
    // feel what strikes them.
    static constexpr Fixed Tolerance = Fixed::FromRaw(4096);
    // The same for all others, who should not sink into the ground.
    static constexpr Fixed WeightTolerance = Fixed::FromRaw(512);
    // What comes nearer than this touches.
    static constexpr Fixed Reach = Fixed::FromRaw(655);

    // Two colliders that touched in the last step, as one of them sees it.
    struct Touch {
        EntityRef Entity;
        std::int32_t StaticCollider;  // negative for an entity
        Bool32 IsTrigger;
        EntityRef Other;        // none for a static collider
        std::int64_t Pressure;  // see ContactSolver
    };
    // What lasts and belongs to no component. It is part of the frame.
    struct Record {
        ListHandle<Touch> Touches;
        std::uint32_t Unused;
    };

    Physics3D(FrameBase& frame, Record& record) : frame_(frame), record_(record), colliders_(frame) {}

    // --- Questions ---
    // They see colliders where the last step left them, but switched on and off as they are now. `layers` has
    // a bit for each layer that counts.

    // Everything that such a shape, unrotated, touches at this position: static colliders by their index,
    // then entities by theirs. Each comes once, with a point on its surface, the normal from there to the
    // shape, and how deep the shape is in it. Takes the place of what was in `hits`.
    void Overlap(const Shape3D& shape, const FixedVector3& position, std::int32_t layers,
                 std::pmr::vector<Hit3D>& hits) const {
        colliders_.Overlap(shape, position, layers, hits);
    }
    // What a line meets first. It passes through triggers, and through colliders in which it begins.
    std::optional<Hit3D> CastLine(const FixedVector3& from, const FixedVector3& to,
                                  std::int32_t layers) const {
        return colliders_.CastLine(from, to, layers);
    }
    // Null when the map has none of that index.
    const StaticCollider3D* FindStatic(int index) const { return colliders_.FindStatic(index); }

    // --- For whoever hears of a contact, and only until the step is over ---
    // How fast that place on a collider came, in metres a second: by its moves as well as by its turns. Zero
    // for one that was put somewhere else.
    FixedVector3 VelocityAt(EntityRef entity, const FixedVector3& point);

    // --- Forces that may also turn a body. Whoever has none feels nothing. ---
    void AddForceAt(EntityRef entity, const FixedVector3& force, const FixedVector3& point);
    // At a point in the entity's own space; the force is still one of the world.
    void AddForceAtLocal(EntityRef entity, const FixedVector3& force, const FixedVector3& point);

    // --- For PhysicsSystem3D ---
    // Moves all bodies by a tick, then tells the systems who touches whom: by the index of the entity that is
    // told of, its static colliders before others. What begins goes on in the same tick. Whoever is destroyed
    // meanwhile is left out.
    void Step();
    // In place of a step, while the system is off.
    void SkipStep();

    // --- For the frame ---
    void OnAdded(EntityRef entity, Collider3D& collider);
    // The frame's memory came from elsewhere.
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
    // The body as it would go on without any contact.
    ContactSolver::Body Accelerate(const Solid& solid, const Body3D& body) const noexcept;
    void Start(Member& member, int index);
    void FindPairs(int index);
    void TouchPair(std::uint64_t pair);
    std::int64_t LastPressure(const Member& member, const Touch& touch) const noexcept;
    // How far the point of a collider came since the last step, less what a body that it would push came with
    // it already.
    FixedVector3 WayOf(const Member& member, const FixedVector3& point, const Member& pushed) const noexcept;
    // A body that would cross more than its own size goes in parts, and ends before the first obstacle.
    void LimitWay(const Member& member, ContactSolver::Body& body) const;
    bool IsBlocked(const Member& member, const Solid& solid, Fixed tolerance) const;
    void Place(Member& member, const ContactSolver::Body& body, int index);
    void Report();

    FrameBase& frame_;
    Record& record_;
    mutable ColliderIndex colliders_;

    // Kept for their memory.
    ContactSolver solver_;
    std::vector<Solid> ahead_;  // where the members would be after this tick
    std::vector<std::uint64_t> pairs_;
    std::vector<Event> events_;
    std::vector<Collision3D> collisions_;
    std::vector<Touch> before_;  // the last step's, in their order
};

}  // namespace Lockstep
