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

// All colliders of a frame, where they can be found by their place. It follows from the frame alone, at any
// time between two turns of the physics.
class ColliderIndex {
public:
    // An entity's collider, as it was at the last turn of the physics.
    struct Member {
        EntityRef Entity;
        Shape3D Shape;
        Lockstep::Solid Solid;
        // Good for the time of a step.
        Collider3D* Collider;
        Transform3D* Transform;
        Body3D* Body;      // null for one that is not active
        Transform3D Left;  // where the step before left it
        int Mover;         // its number in the solver, or -1 when nothing can push it
        int FirstTouch;    // of those that it had in the step before
        bool WasSlow;      // before the step
    };

    explicit ColliderIndex(FrameBase& frame);

    // --- What the rules ask, see Physics3D ---
    void Overlap(const Shape3D& shape, const FixedVector3& position, std::int32_t layers,
                 std::pmr::vector<Hit3D>& hits);
    std::optional<Hit3D> CastLine(const FixedVector3& from, const FixedVector3& to, std::int32_t layers);
    const StaticCollider3D* FindStatic(int index);

    // --- For a turn of the physics ---
    // Takes all colliders to where their transforms are, or leaves them where they were.
    void Gather(bool moves);
    std::vector<Member>& Members() noexcept { return members_; }  // by the indices of their entities
    const Solid& StaticSolid(int index) const noexcept { return statics_[index]; }
    // Where others have to look for a member; it follows with UpdateBoxes.
    Bounds& BoxOf(int member) noexcept { return boxes_[member]; }
    void UpdateBoxes();
    // Calls `visit` with an index and whether it is one of a static collider, for all near `place`, in any
    // order.
    template <class TVisit>
    void Find(const Bounds& place, const TVisit& visit) const {
        staticTree_.Find(place, [&](int index) { visit(index, true); });
        tree_.Find(place, [&](int index) { visit(index, false); });
    }
    bool Collide(int layer, int other) const noexcept { return collides_[layer & 31] >> (other & 31) & 1; }

    // A collider that no turn has seen yet.
    void Add(EntityRef entity) { newcomers_.push_back(entity); }
    // The memory of the frame came from elsewhere.
    void ForgetEntities() noexcept { isKnown_ = false; }
    // So did its assets, and the map may have gone with those of another match.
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
    // Calls `visit` with a solid and a hit that names it, for all that are switched on.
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
