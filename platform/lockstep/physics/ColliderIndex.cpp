/*
 * Answers which colliders overlap a shape or are hit by a line. Colliders of the map have a tree
 * that is built once for each map; those of entities have one that Gather brings up to date.
 * Entities that Gather can't place wait in a list of newcomers, which each query tests one by one.
 * Overlap and CastLine both search through Ask, and settle the order of their hits themselves, so
 * that the shape of a tree doesn't show in the results.
 */
#include "platform/lockstep/physics/ColliderIndex.h"

#include <algorithm>
#include <cstring>
#include <tuple>

#include "platform/lockstep/frame/FrameBase.h"
#include "platform/lockstep/physics/Manifold.h"

namespace Lockstep {
namespace {

// After how many ticks the tree is built anew: it gets slower while its boxes move.
constexpr int TreeLife = 32;

// Sorts static colliders by their index, then entities by theirs.
constexpr auto OrderOf(const Hit3D& hit) noexcept {
    // False sorts before true, which puts static colliders first. Entities all carry -1 as
    // StaticCollider, so their own index decides.
    return std::tuple(!hit.IsStatic(), hit.StaticCollider, hit.Entity.Index);
}

bool AreSame(const Shape3D& a, const Shape3D& b) noexcept {
    // Compares bytes, whatever kind of shape it is. A needless difference only costs a new solid.
    return std::memcmp(&a, &b, sizeof a) == 0;
}

}  // namespace

ColliderIndex::ColliderIndex(FrameBase& frame) : frame_(frame) {
    ReadLayers();
}

void ColliderIndex::ReadLayers() {
    const SimulationConfig& config = frame_.Simulation();
    // Without any rules, every layer collides with every other and with itself.
    if (config.Collisions.empty()) return collides_.fill(~0u);
    collides_.fill(0);
    const auto find = [&](const std::string& name) {
        const auto found = std::ranges::find(config.Layers, name);
        if (found == config.Layers.end())
            frame_.Log(LogLevel::Warning, "there is no layer \"" + name + "\" that could collide");
        return found == config.Layers.end() ? -1 : static_cast<int>(found - config.Layers.begin()) & 31;
    };
    for (const LayerCollisions& collisions : config.Collisions) {
        const int layer = find(collisions.Layer);
        for (const std::string& name : collisions.With) {
            const int other = find(name);
            if (layer < 0 || other < 0) continue;
            // Both directions are set, so either layer can be asked about the other. For layers 1
            // and 3, the first gets the bit 8 and the second the bit 2.
            collides_[layer] |= 1u << other;
            collides_[other] |= 1u << layer;
        }
    }
}

void ColliderIndex::FindMap() {
    if (frame_.MapRef() != mapRef_) ReadMap();
}

void ColliderIndex::ReadMap() {
    // Remembered even if there is no map, so that FindMap doesn't read again until the reference
    // changes.
    mapRef_ = frame_.MapRef();
    map_ = frame_.Map();
    statics_.clear();
    std::vector<Bounds> boxes;
    if (map_)
        for (const StaticCollider3D& collider : map_->StaticColliders) {
            const Transform3D pose{collider.Position, FixedQuaternion::Euler(collider.Rotation)};
            // Solids, boxes and the map's colliders share one index. Ask and FindStatic rely on
            // that, so no collider may be skipped here.
            statics_.push_back(Solid::Make(collider.Shape, pose));
            boxes.push_back(statics_.back().Around);
        }
    staticTree_.Build(boxes);
}

const StaticCollider3D* ColliderIndex::FindStatic(int index) {
    FindMap();
    // The cast turns a negative index into a huge one, so a single comparison refuses both ends.
    // Without a map, `statics_` is empty and nothing gets through to `map_`.
    return static_cast<std::size_t>(index) < statics_.size() ? &map_->StaticColliders[index] : nullptr;
}

// With `moves`, colliders are taken from their transforms and their poses are renewed. Without it,
// they stay at the pose they have, and those without one become newcomers.
void ColliderIndex::Gather(bool moves) {
    FindMap();
    const bool wasKnown = std::exchange(isKnown_, true);
    newcomers_.clear();
    found_.clear();
    for (const auto [entity, collider] : frame_.Walk<Collider3D>()) {
        Transform3D* const transform = frame_.TryGet<Transform3D>(entity);
        const bool isPlaced = collider->HasPose;
        if (moves ? transform != nullptr : isPlaced)
            found_.push_back({entity, collider, transform});
        else
            newcomers_.push_back(entity);
    }
    // Members are compared with the last ones place by place, which only works in a steady order.
    if (!std::ranges::is_sorted(found_, {}, &Found::Entity)) std::ranges::sort(found_, {}, &Found::Entity);

    bool isSame = members_.size() == found_.size();
    members_.resize(found_.size());
    boxes_.resize(found_.size());
    for (std::size_t i = 0; i < found_.size(); ++i) {
        const auto [entity, collider, transform] = found_[i];
        Member& member = members_[i];
        const bool isOld = member.Entity == entity;
        // This and Left need the old pose, so both come before Pose is overwritten. A collider
        // without a pose gets here only with `moves`, and then it has a transform.
        const bool stood = collider->HasPose && (!moves || *transform == collider->Pose);
        member.Left = collider->HasPose ? collider->Pose : *transform;
        member.Collider = collider;
        member.Transform = transform;
        if (moves) collider->Pose = *transform;
        collider->HasPose = true;
        // Most colliders stand where they stood, and keep their solid.
        if (!wasKnown || !isOld || !stood || !AreSame(member.Shape, collider->Shape)) {
            member.Entity = entity;
            member.Shape = collider->Shape;
            member.Solid = Solid::Make(member.Shape, collider->Pose);
        }
        isSame = isSame && isOld;
        boxes_[i] = member.Solid.Around;
    }
    // Other members mean other box numbers, which Refit can't handle. This age makes UpdateBoxes
    // build the tree.
    if (!isSame) treeAge_ = TreeLife;
    UpdateBoxes();
}

void ColliderIndex::UpdateBoxes() {
    // After a build, the next 31 calls refit and the one after them builds again, unless Gather
    // asks for it earlier.
    if (++treeAge_ < TreeLife) return tree_.Refit(boxes_);
    tree_.Build(boxes_);
    treeAge_ = 0;
}

// Calls `visit` with the solid and a partly filled hit for each enabled collider whose box meets
// `place` and whose layer has its bit in `layers`. Layer 3, for example, needs the bit 8. The
// boxes are only a first test: the caller must check the shapes itself.
template <class TVisit>
void ColliderIndex::Ask(const Bounds& place, std::int32_t layers, const TVisit& visit) {
    Know();
    Hit3D hit{};
    staticTree_.Find(place, [&](int index) {
        const StaticCollider3D& collider = map_->StaticColliders[index];
        if ((layers >> (collider.Layer.Index & 31) & 1) == 0) return;
        hit.StaticCollider = index;
        hit.IsTrigger = collider.IsTrigger;
        visit(statics_[index], hit);
    });
    hit.StaticCollider = -1;
    const auto visitEntity = [&](EntityRef entity, const Collider3D& collider, const Solid& solid) {
        if (collider.IsDisabled || (layers >> (collider.Layer & 31) & 1) == 0) return;
        hit.Entity = entity;
        hit.IsTrigger = collider.IsTrigger;
        visit(solid, hit);
    };
    tree_.Find(place, [&](int index) {
        const Member& member = members_[index];
        // Looked up anew, because the collider may be gone since Gather. A changed layer or
        // IsDisabled also counts at once, while the solid is still the gathered one.
        const Collider3D* const collider = frame_.TryGet<Collider3D>(member.Entity);
        // An entity's new collider may have taken the place of this one.
        if (collider && std::ranges::find(newcomers_, member.Entity) == newcomers_.end())
            visitEntity(member.Entity, *collider, member.Solid);
    });
    for (const EntityRef entity : newcomers_) {
        const Collider3D* const collider = frame_.TryGet<Collider3D>(entity);
        const Transform3D* const transform = frame_.TryGet<Transform3D>(entity);
        if (!collider || !transform) continue;
        // Newcomers have no box in the tree, so their solid is made from the present transform for
        // each query.
        const Solid solid = Solid::Make(collider->Shape, *transform);
        if (solid.Exists() && solid.Around.Overlaps(place)) visitEntity(entity, *collider, solid);
    }
}

void ColliderIndex::Overlap(const Shape3D& shape, const FixedVector3& position, std::int32_t layers,
                            std::pmr::vector<Hit3D>& hits) {
    hits.clear();
    const Solid asked = Solid::Make(shape, {position, FixedQuaternion::Identity});
    if (!asked.Exists()) return;
    Ask(asked.Around, layers, [&](const Solid& solid, Hit3D hit) {
        Manifold manifold;
        // Colliders that only just touch count, too.
        if (!FindContacts(asked, solid, Fixed::FromRaw(1), manifold)) return;
        hit.Point = manifold.Middle();
        hit.Normal = ToVector(manifold.Normal);
        hit.Penetration = manifold.Depth();
        hits.push_back(hit);
    });
    // The trees visit in any order; sorting makes the list independent of how they were split.
    std::ranges::sort(hits, {}, &OrderOf);
}

std::optional<Hit3D> ColliderIndex::CastLine(const FixedVector3& from, const FixedVector3& to,
                                             std::int32_t layers) {
    std::optional<Hit3D> nearest;
    // Checked before the raw coordinates are narrowed to 32 bits below.
    if (!IsInWorld(from) || !IsInWorld(to)) return nearest;
    const FixedVector3 way = to - from;
    const Direction direction = DirectionOf(way);
    Fixed distance = Along(way, direction);
    Bounds place;
    for (int i = 0; i < 3; ++i) {
        place.Min[i] = static_cast<std::int32_t>(std::min(from.*Parts[i], to.*Parts[i]).Raw);
        place.Max[i] = static_cast<std::int32_t>(std::max(from.*Parts[i], to.*Parts[i]).Raw);
    }
    Ask(place, layers, [&](const Solid& solid, Hit3D hit) {
        if (hit.IsTrigger) return;
        const std::optional<LineHit> found = FindLineHit(solid, from, direction, distance);
        // `distance` shrinks with each hit and limits the next search. At equal distances the
        // lower order wins: of entities 4 and 9, 4 is kept whichever comes first.
        if (!found || (nearest && found->Distance == distance && OrderOf(*nearest) < OrderOf(hit))) return;
        distance = found->Distance;
        hit.Point = from + Times(direction, distance);
        hit.Normal = ToVector(found->Normal);
        nearest = hit;
    });
    return nearest;
}

}  // namespace Lockstep
