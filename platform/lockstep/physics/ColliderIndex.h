#pragma once

#include <memory_resource>
#include <optional>
#include <vector>

#include "platform/lockstep/entities/EntityRef.h"
#include "platform/lockstep/physics/Body3D.h"
#include "platform/lockstep/physics/Collider3D.h"
#include "platform/lockstep/physics/Solid.h"
#include "platform/lockstep/physics/StaticCollider3D.h"

namespace Lockstep {

class FrameBase;
class MapAsset;

// Finds the colliders of a frame by their place. The index follows from the frame alone, and can be made anew
// at any time between two steps of the physics.
class ColliderIndex {
public:
    // An entity's collider, as it was at the last step of the physics.
    struct Member {
        EntityRef Entity;
        Shape3D Shape;
        Lockstep::Solid Solid;
        // These pointers are valid during a step.
        Collider3D* Collider;
        Transform3D* Transform;
        Body3D* Body;      // null for one that is not active
        Transform3D Left;  // where the step before left the collider
        int Mover;         // its number in the solver, or -1 when nothing can push it
        int FirstTouch;    // index of its first touch in the list of the last step
        bool WasSlow;      // at the beginning of the step
    };

    explicit ColliderIndex(FrameBase& frame);

    // --- Questions of the rules, see Physics3D ---
    void Overlap(const Shape3D& shape, const FixedVector3& position, std::int32_t layers,
                 std::pmr::vector<Hit3D>& hits);
    std::optional<Hit3D> CastLine(const FixedVector3& from, const FixedVector3& to, std::int32_t layers);
    const StaticCollider3D* FindStatic(int index);

    // --- For a step of the physics ---
    // Lists all colliders. With `moves`, they go to where their transforms are; otherwise they stay where
    // they were.
    void Gather(bool moves);
    std::vector<Member>& Members() noexcept { return members_; }  // sorted by entity
    const Solid& StaticSolid(int index) const noexcept { return statics_[index]; }
    // The box in which searches find a member. Call UpdateBoxes after a change.
    Bounds& BoxOf(int member) noexcept { return boxes_[member]; }
    void UpdateBoxes();
    // Calls `visit` with the index of each collider near `place`, and whether it is a static one, in any
    // order.
    template <class TVisit>
    void Find(const Bounds& place, const TVisit& visit) const {
        staticTree_.Find(place, [&](int index) { visit(index, true); });
        tree_.Find(place, [&](int index) { visit(index, false); });
    }
    bool Collide(int layer, int other) const noexcept { return collides_[layer & 31] >> (other & 31) & 1; }

    // Takes a collider that no step has seen yet.
    void Add(EntityRef entity) { newcomers_.push_back(entity); }
    // Call it after the memory of the frame was replaced.
    void ForgetEntities() noexcept { isKnown_ = false; }
    // Call it when the assets of the frame were replaced as well: the map may have gone with them.
    void Forget() noexcept {
        ForgetEntities();
        mapRef_ = {};
        map_ = nullptr;
        statics_.clear();
        staticTree_ = {};
    }

private:
    struct Found {
        EntityRef Entity;
        Collider3D* Collider;
        Transform3D* Transform;
    };

    void ReadLayers();
    void FindMap();
    void ReadMap();
    void Know() {
        if (!isKnown_) Gather(false);
        FindMap();
    }
    // Calls `visit` for all enabled colliders near `place`, with the solid of each and a hit that names it.
    template <class TVisit>
    void Ask(const Bounds& place, std::int32_t layers, const TVisit& visit);

    FrameBase& frame_;
    std::array<std::uint32_t, 32> collides_;

    AssetRef<MapAsset> mapRef_;
    const MapAsset* map_ = nullptr;
    std::vector<Solid> statics_;
    BoundsTree staticTree_;

    bool isKnown_ = false;
    std::vector<Member> members_;
    std::vector<Bounds> boxes_;
    BoundsTree tree_;
    int treeAge_ = 0;
    std::vector<EntityRef> newcomers_;
    std::vector<Found> found_;  // kept for its memory
};

}  // namespace Lockstep
