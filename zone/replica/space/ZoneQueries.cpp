/*
 * Answers questions about what is near a place in the zone: whom a skill may hit, what a player
 * may pick up, what a unit touches and which area covers a spot. Most searches first narrow the
 * objects down by place and then apply an exact test to each. The contact queries also steer the
 * steps of the own player, who is moved first and tested at his new place.
 */
#include <functional>

#include "base/geometry/CMath.h"
#include "base/geometry/shapes/CollisionMath.h"
#include "zone/data/templates/CastTargets.h"
#include "zone/replica/LayerFlag.h"
#include "zone/replica/LayerItem.h"
#include "zone/replica/LayerZone.h"
#include "zone/replica/player/LayerPlayer.h"
#include "zone/replica/units/LayerUnit.h"

namespace Varnis::Game3D::Slave::Layer {

using Helper::ILayerZoneEntity;

// ---- Whom a skill may hit

bool LayerZone::IsAttackable(const LayerUnit& src, const LayerUnit& target, CastTarget expectTarget) const {
    return target.IsActive() &&
           IsTarget(expectTarget, src.Info(), &src == &target, src.Force() == target.Force());
}

LayerUnit* LayerZone::GetNearTarget(const LayerPlayer& owner, float range, CastTarget expect) const {
    return GetNearUnit<LayerUnit>(owner.Position(), range,
                                  [&](const LayerUnit& unit) { return IsAttackable(owner, unit, expect); });
}

// Adds to the list without clearing it. The range is measured to the hit body and not to the
// centre: with a range of 5 and a hit size of 1, a unit 5.5 away is still included.
void LayerZone::GetSkillAttackableUnits(const LayerUnit& src, const SkillTemplate& skill,
                                        std::vector<LayerUnit*>& list) const {
    const Vector3 pos = src.Position();
    const float range = src.GetSkillAttackRange(skill);
    ForEachNearObjects<LayerUnit>(pos.X, pos.Y, range, [&](LayerUnit& unit) {
        if (IsAttackable(src, unit, skill.ExpectTarget) &&
            Geometry::CollisionMath::SphereIntersectSphere(unit.Position(), unit.BodyHitSize(), pos, range))
            list.push_back(&unit);
    });
}

// ---- What a player may pick up

bool LayerZone::IsPickableItem(const LayerPlayer& owner, const LayerItem& item, bool no_touch) const {
    if (!no_touch && !item.VoxelBody().Intersects(owner.VoxelBody())) return false;
    const Ref<ItemPickable> pickable = item.GetAbility<ItemPickable>();
    return pickable && (pickable->DropForAll || item.Force() == owner.Force());
}

// Items are filtered before they reach `nearest`, so a closer one that may not be picked up does
// not hide one farther away. `nearest` has no limit of its own; the range only bounds the search.
LayerItem* LayerZone::GetNearPickableItem(const LayerPlayer& owner, float range, bool no_touch) const {
    Helper::Nearest<LayerItem> nearest(owner.Position());
    ForEachNearObjects<LayerItem>(owner.X(), owner.Y(), range, [&](LayerItem& item) {
        if (IsPickableItem(owner, item, no_touch)) nearest(item);
    });
    return nearest.Get();
}

// Contact is not required here, so an item can be found before the player has reached it.
LayerItem* LayerZone::GetNearPickableItem(const LayerPlayer& owner, float range,
                                          std::int32_t itemTemplateID) const {
    Helper::Nearest<LayerItem> nearest(owner.Position());
    ForEachNearObjects<LayerItem>(owner.X(), owner.Y(), range, [&](LayerItem& item) {
        if (item.TemplateID() == itemTemplateID && IsPickableItem(owner, item, true)) nearest(item);
    });
    return nearest.Get();
}

// ---- Contact

bool LayerZone::TouchMap(const LayerUnit& unit) const {
    return Terrain3D()->TouchMapByPos(unit.Position());
}

// Tests `s` as if it stood at `pos`. Against an object without a shape its whole cylinder counts.
// Against a shape only the point `pos` has to lie inside, together with overlapping heights, so
// the radius of `s` plays no part. An object never touches itself, which keeps a unit from finding
// itself in a search around its own place.
bool LayerZone::TryTouchObject2(const ILayerZoneEntity& s, const Vector3& pos, const ILayerZoneEntity& d) {
    if (&s == &d) return false;
    if (d.ZoneShape() == nullptr)
        return Geometry::VoxelCylinder(pos, s.RadiusSize(), s.BodyHeight()).Intersects(d.VoxelBody());
    return CMath::IsIntersectW(s.Z(), s.BodyHeight(), d.Z(), d.BodyHeight()) &&
           d.ZoneShape()->Include(pos.X, pos.Y);
}

LayerUnit* LayerZone::TouchUnit(const LayerUnit& src) const {
    return TryTouchUnit(src, src.Position());
}

// Returns a unit that passes the test, not necessarily the nearest. Units that do not take part in
// contact are skipped.
LayerUnit* LayerZone::TryTouchUnit(const LayerUnit& src, const Vector3& pos) const {
    return ForEachNearObjects<LayerUnit>(pos.X, pos.Y, src.BodyBlockSize(), [&](const LayerUnit& unit) {
        return unit.TouchObj() && TryTouchObject2(src, pos, unit);
    });
}

ILayerZoneEntity* LayerZone::TouchStaticBlock(const LayerUnit& src) const {
    return TryTouchStaticBlock(src, src.Position());
}

ILayerZoneEntity* LayerZone::TryTouchStaticBlock(const LayerUnit& src, const Vector3& pos) const {
    return ForEachNearStaticBlock(pos.X, pos.Y, src.BodyBlockSize(),
                                  [&](const ILayerZoneEntity& block) { return TouchObject2(src, block); });
}

// Units come first, and decorations are looked at only if no unit has stopped the search. The
// place and radius do not narrow down the decorations, so the visitor has to test the contact
// itself. Null if it accepts nothing.
ILayerZoneEntity* LayerZone::ForEachNearStaticBlock(float x, float y, float r,
                                                    const BreakPredicate<ILayerZoneEntity&>& visitor) const {
    const auto stopsAt = [&](ILayerZoneEntity& entity) { return entity.IsStaticBlock() && visitor(entity); };
    if (LayerUnit* const unit = ForEachNearObjects<LayerUnit>(x, y, r, stopsAt)) return unit;
    return Registry().ForEachFlags<LayerEditorDecoration>(stopsAt).Get();
}

// ---- Markers

LayerEditorArea* LayerZone::GetAreaByPos(const Vector3& pos) const {
    const Helper::ZoneSpaceCellNode* const cell =
        SpaceDiv() != nullptr ? SpaceDiv()->GetSpaceCellNode(pos.X, pos.Y) : nullptr;
    return cell != nullptr ? cell->Area : nullptr;
}

}  // namespace Varnis::Game3D::Slave::Layer
