/*
 * Holds the objects of one scene, creates them from templates, and moves units over the voxel
 * ground. Adding a unit and telling clients about it are two steps, AddUnit and then Announce,
 * while AddItem does both at once. Remove only marks an object and tells clients; the entry stays
 * in its map, hidden from the Find functions, until Sweep erases it. WalkTo chooses a way and
 * hands each piece of it to Step, which moves the body first and then corrects the result for
 * walls and other units.
 */
#include "zone/host/World.h"

#include <algorithm>
#include <cmath>

#include "base/geometry/CMath.h"
#include "base/geometry/MotionHelper.h"
#include "base/geometry/VectorHelper.h"
#include "framework/core/base/Exceptions.h"
#include "framework/core/collections/ArrayOf.h"
#include "framework/voxel/terrain/VoxelWorldManager.h"
#include "zone/data/records/StateHelper.h"
#include "zone/data/templates/CastTargets.h"
#include "zone/messages/UnitEvents.schema.h"
#include "zone/messages/ZoneNotifies.schema.h"

namespace Varnis::Game3D::Host {

using Orbel::Data::ZoneEditor::DecorationData;
using Orbel::Data::ZoneEditor::EditorTemplates;
using Orbel::Data::ZoneEditor::SceneData;
using Orbel::Data::ZoneEditor::SceneObjectData;

namespace {

// Throws instead of returning null, because the constructor reads the scene while it is still
// initializing its members.
Ref<SceneData> LoadScene(EditorTemplates& root, std::int32_t id) {
    if (auto scene = root.LoadScene(id, true, false, false)) return scene;
    throw Exception("There is no scene " + std::to_string(id) + ".");
}

// An object that is gone counts as absent although its entry still exists, so callers need no
// check of IsGone.
auto* FindIn(auto& objects, std::uint32_t id) {
    const auto found = objects.find(id);
    return found == objects.end() || found->second.IsGone ? nullptr : &found->second;
}

}  // namespace

// The angle is in radians, as Step compares it with a limit in radians. Height plays no part.
float DirectionTo(const Vector3& from, const Vector3& to) {
    return CMath::GetDegree(from.X, from.Y, to.X, to.Y);
}
float GroundDistance(const Vector3& a, const Vector3& b) {
    return CMath::GetDistance(a.X, a.Y, b.X, b.Y);
}
// The place is taken by value because MovePolar changes its argument; the caller's own place stays
// as it was.
Vector3 MovedBy(Vector3 place, float direction, float distance) {
    Geometry::VectorHelper::MovePolar(place, direction, distance);
    return place;
}

// Settings and Ground read Scene, and Settings may fall back to Templates. Members are initialized
// in the order of their declaration, so the class must declare Scene and Templates before them.
World::World(EditorTemplates& root, const std::string& editorDir, std::int32_t scene, std::uint64_t seed)
    : Scene(LoadScene(root, scene)),
      Templates(root.Templates()),
      Settings(Scene->OverrideConfig != nullptr ? Scene->OverrideConfig : Templates.DefaultConfig),
      Ground(Voxel::Data::VoxelWorldManager::Instance().GetOrCreateVoxelWorld(editorDir +
                                                                              Scene->VoxelFileName.Str())),
      Random(seed) {
    for (const Ref<SceneObjectData>& data : Scene->AllObjects()) {
        Marker marker{data, data->Enable, data->Tag, nullptr};
        // Only a decoration that blocks gets a wall. For other markers it stays null, and WallAt
        // passes over them.
        if (const auto decoration = data.As<DecorationData>(); decoration != nullptr && decoration->Blockable)
            marker.Wall = decoration->ToZoneShape();
        Markers.emplace(data->Name.Str(), std::move(marker));
    }
}

// ---- Coming and going

Unit* World::AddUnit(std::int32_t templateID, std::uint8_t force, const Vector3& place, float direction) {
    const Ref<Template::UnitInfo> info = Templates.GetUnit(templateID);
    // An unknown template is turned down before an id is taken or an entry is made.
    if (info == nullptr) return nullptr;
    const std::uint32_t id = NewId();
    Unit& unit = Units[id];
    unit.Id = id;
    unit.Info = info;
    unit.Name = info->Name;
    unit.Force = force;
    unit.Motion = info->Abilities->GetComponentAs<Template::UnitMotionAbility>(true);
    unit.Guard = info->Abilities->GetComponentAs<Template::UnitGuardAbility>(true);
    unit.Recover = info->Abilities->GetComponentAs<Template::UnitRecoverAbility>(true);
    unit.Skilled = info->Abilities->GetComponentAs<Template::UnitSkillAbility>(true);

    unit.Body = Ground->CreateAgent();
    unit.Body->SetHeight(info->BodyHeight);
    unit.Body->SetGravity(Settings->GLOBAL_GRAVITY);
    unit.Body->SetMoveKeepInColor(false);
    unit.Body->EnterWorld(Ground);
    unit.Body->Transport(OnGround(place));
    // Home is read back from the body, so it is the place on the ground and not the one that was
    // asked for.
    unit.Home = unit.Place();
    unit.Direction = direction;

    Unit::Fields& numbers = unit.Numbers;
    numbers.object_id = id;
    // The numbers are written directly and not through Set, so the mask stays empty. Nothing is
    // lost by this, since Announce sends all fields.
    numbers.currentHP = numbers.maxHP = info->HealthPoint;
    numbers.currentMP = numbers.maxMP = info->ManaPoint;
    numbers.currentSP = numbers.maxSP = info->StaminaPoint;
    // A unit without the motion ability has speed 0, which makes WalkTo refuse to move it.
    numbers.currentSpeed = unit.Motion != nullptr ? unit.Motion->MoveSpeedSEC : 0;
    numbers.currentFMR = numbers.currentFCR = numbers.currentFAR = 1;
    numbers.currentGravity = Settings->GLOBAL_GRAVITY;
    numbers.pickRange = info->PickRange;
    numbers.displayName = unit.Name;

    if (unit.Skilled != nullptr) {
        // Skips a missing entry and a skill without a template, so each clock in Skills has its
        // data.
        const auto learn = [&](const Ref<Misc::LaunchSkill>& skill) {
            if (skill == nullptr) return;
            if (auto data = Templates.GetSkill(skill->SkillID)) unit.Skills.emplace_back(data);
        };
        learn(unit.Skilled->BaseSkillID);
        for (const auto& skill : *unit.Skilled->Skills) learn(skill);
    }
    if (const auto bag = info->Abilities->GetComponentAs<Template::UnitInventoryAbility>(true)) {
        // A negative size gives an empty bag.
        unit.Bag.resize(static_cast<std::size_t>(std::max(0, bag->InventorySize)));
        numbers.inventorySize = bag->InventorySize;
        for (std::size_t i = 0; const auto& item : *bag->InventoryList) {
            // Items beyond the size of the bag are dropped: with a size of 2 and a list of three,
            // the third is left out.
            if (i == unit.Bag.size()) break;
            unit.Bag[i++] = {Templates.GetItem(item->ItemTemplateID), item->Count};
        }
    }
    // Clients know nothing of the unit yet. The caller can still change its name or player, and
    // must then call Announce.
    return &unit;
}

Item* World::AddItem(std::int32_t templateID, std::uint8_t force, const Vector3& place) {
    const Ref<Template::ItemTemplate> info = Templates.GetItem(templateID);
    if (info == nullptr) return nullptr;
    const std::uint32_t id = NewId();
    Item& item = Items[id];
    item.Id = id;
    item.Info = info;
    item.Pickable = info->Abilities->GetComponentAs<Template::ItemPickable>(true);
    item.Force = force;
    item.Place = OnGround(place);
    if (!info->NoLifeTime()) item.Until = Now + info->LifeTimeMS;
    // Comes last because the message copies the item as it is now, with its lifetime and pick
    // times. A later change to the item does not reach this message.
    Tell<Messages::AddItemEvent>().Sync = InfoOf(item);
    return &item;
}

void World::Remove(ZoneObject& object) {
    // A second call does nothing, so clients are told once.
    if (object.IsGone) return;
    object.IsGone = true;
    Tell<Messages::RemoveObjectEvent>(object);
}

// Destroys the marked objects, so no pointer or reference to one of them may be used afterwards,
// and no loop over these maps may be running.
void World::Sweep() {
    const auto isGone = [](const auto& entry) { return entry.second.IsGone; };
    std::erase_if(Units, isGone);
    std::erase_if(Items, isGone);
    std::erase_if(Spells, isGone);
}

Unit* World::Find(std::uint32_t id) {
    return FindIn(Units, id);
}
const Unit* World::Find(std::uint32_t id) const {
    return FindIn(Units, id);
}
Item* World::FindItem(std::uint32_t id) {
    return FindIn(Items, id);
}

bool World::IsTarget(const Unit& who, const Unit& target, Template::SkillTemplate_CastTarget expected) const {
    return Template::IsTarget(expected, *who.Info, &who == &target, who.Force == target.Force);
}

// A full picture of the unit for a client that knows nothing of it yet, and not just the changes.
Ref<Messages::SyncUnitInfo> World::InfoOf(const Unit& unit) const {
    const auto info = MakeRef<Messages::SyncUnitInfo>();
    info->ObjectID = unit.Id;
    info->TemplateID = unit.Info->ID;
    info->pos = unit.Place();
    info->direction = unit.Direction;
    info->Name = unit.Name;
    info->Force = unit.Force;
    info->PlayerUUID = unit.PlayerUUID;
    info->status = static_cast<std::uint8_t>(unit.State);
    info->sub_status = unit.SubState;
    info->speed_z = unit.Body->IsInTheAir() ? unit.Body->SpeedZ() : 0;
    info->fields = MakeRef<Unit::Fields>(unit.Numbers);
    // Only the copy gets the full mask. The unit's own mask still names what other clients have to
    // be told.
    info->fields->mask = Unit::Fields::MASK_ALL;
    info->SetIsTouchObj(!unit.Info->NoTouch && !Settings->OBJECT_NONE_TOUCH);
    info->SetIsTouchMap(true);
    std::vector<Messages::ClientStruct_UnitBuffStatus> buffs;
    // Clients get the time that has passed, not the Moment itself: a buff since 5000 is sent as
    // 2500 when Now is 7500.
    for (const Buff& buff : unit.Buffs)
        buffs.push_back({buff.Data->ID, buff.Sender, buff.Data->IsEquip, buff.Data->LifeTimeMS,
                         static_cast<std::int32_t>(Now - buff.Since), buff.Layers, buff.Level});
    info->CurrentBuffStatus = ArrayOf(buffs);
    std::vector<Messages::ClientStruct_UnitAuraStatus> auras;
    for (const Aura& aura : unit.Auras)
        auras.push_back({aura.Data->ID, aura.Data->LifeTimeMS, static_cast<std::int32_t>(Now - aura.Since),
                         aura.Data->Range});
    info->CurrentAuraStatus = ArrayOf(auras);
    return info;
}

Ref<Messages::SyncItemInfo> World::InfoOf(const Item& item) const {
    const auto info = MakeRef<Messages::SyncItemInfo>();
    info->ObjectID = item.Id;
    info->TemplateID = item.Info->ID;
    info->pos = item.Place;
    info->Force = item.Force;
    info->ItemTotalTimeMS = item.Info->LifeTimeMS;
    // An item that never expires is sent as 0, since Never does not fit into 32 bits. Otherwise
    // this is the time left: Until 90000 at Now 60000 gives 30000.
    info->ItemExpireTimeMS = item.Until == Never ? 0 : static_cast<std::int32_t>(item.Until - Now);
    info->PickTimes = item.Pickable != nullptr ? item.Pickable->PickTimes : 0;
    return info;
}

Ref<Messages::AddSpellEvent> World::InfoOf(const Spell& spell) const {
    const auto info = MakeRef<Messages::AddSpellEvent>();
    info->launch_data = spell.Launch;
    info->spell_id = spell.Id;
    info->launcher_unit_id = info->sender_unit_id = spell.Launcher;
    info->SetIsLauncherSender(true);
    info->target_obj_id = spell.Target;
    // The id 0 stands for no target.
    info->SetIsTargetObject(spell.Target != 0);
    if (spell.TargetPlace) info->target_pos = *spell.TargetPlace;
    info->SetIsTargetPos(spell.TargetPlace.has_value());
    info->spell_pos = spell.Place;
    info->direction = spell.Direction;
    info->SetIsSyncPos(spell.Info->IsLaunchSpellEventSyncPos());
    return info;
}

void World::Announce(Unit& unit) {
    Tell<Messages::AddUnitEvent>().Sync = InfoOf(unit);
    // The event has just carried all fields, so nothing is pending. Clearing the mask without such
    // an event would lose changes. Told is filled with the same values for the same reason: later
    // news is measured against it.
    unit.Numbers.mask = 0;
    unit.Told.Begin(unit.Id);
    unit.Told.SetPosition(unit.Place());
    unit.Told.SetDirection(unit.Direction);
    unit.Told.SetUnitMainState(static_cast<std::uint8_t>(unit.State));
    unit.Told.SetUnitSubState(unit.SubState);
}

// ---- Moving

Vector3 World::OnGround(Vector3 place) const {
    Geometry::Terrain::ITerrainBlock* layer = nullptr;
    // Where the terrain has no layer for this place, the height is left as it was.
    if (Ground->Terrain()->TryGetVoxelLayerByObject(place, layer)) place.Z = layer->Upward();
    return place;
}

// Tests the middle of the unit, not its width, against the outline of each open wall. The heights
// must overlap too, ends included: a wall from 0 to 2 stops a unit at height 2, but not one at
// 2.5.
const Marker* World::WallAt(const Unit& unit) const {
    for (const auto& [name, marker] : Markers)
        if (marker.IsOpen && marker.Wall != nullptr &&
            unit.Place().Z <= marker.Data->Z + marker.Data->Height &&
            marker.Data->Z <= unit.Place().Z + unit.Info->BodyHeight &&
            marker.Wall->Include(unit.Place().X, unit.Place().Y))
            return &marker;
    return nullptr;
}

const Unit* World::OtherAt(const Unit& unit) const {
    if (unit.Info->NoTouch || Settings->OBJECT_NONE_TOUCH) return nullptr;
    for (const auto& [id, other] : Units)
        if (&other != &unit && other.IsAlive() && !other.Info->NoTouch &&
            GroundDistance(other.Place(), unit.Place()) < other.Info->BodySize + unit.Info->BodySize &&
            std::abs(other.Place().Z - unit.Place().Z) < unit.Info->BodyHeight)
            return &other;
    return nullptr;
}

bool World::Step(Unit& unit, float direction, float distance, bool isNoneTouch) {
    // A copy, since Place() gives a reference to the position of the body, which is about to
    // change.
    const Vector3 before = unit.Place();
    const Vector3 after = MovedBy(before, direction, distance);
    const Vector2 step(after.X - before.X, after.Y - before.Y);
    // The smallest distance worth moving in one interval. It also serves as the margin that keeps
    // a unit just off what it slides along.
    const float least =
        Geometry::MotionHelper::GetDistance(IntervalMS, Settings->OBJECT_MOVE_TO_MIN_STEP_SEC);
    unit.Body->TryMoveOffset(step, true);
    // Starts at the old height, because a target on a wall's border has only X and Y. If the
    // terrain refuses the target, the unit goes back to where it was.
    const auto slideTo = [&](Vector3 target) {
        target.Z = before.Z;
        Geometry::Terrain::ITerrainBlock* touched = nullptr;
        unit.Body->Transport(Ground->Terrain()->TryMoveTo(target, touched) ? target : before);
    };
    // The border is sought from the old place with the wanted step, not from the place inside the
    // wall that the body has now reached.
    if (const Marker* const wall = WallAt(unit)) {
        Vector2 place(before.X, before.Y);
        if (wall->Wall->MoveToBorder(place, step.X, step.Y, least))
            slideTo(Vector3(place));
        else
            unit.Body->Transport(before);
    }
    if (const Unit* const other = isNoneTouch ? nullptr : OtherAt(unit)) {
        // Slides around the other unit, unless that stands straight ahead. If both overlap already, the unit
        // may go away.
        const float gap = GroundDistance(before, other->Place());
        const float reach = other->Info->BodySize + unit.Info->BodySize + least;
        // With two sizes of 0.5 and a margin of 0.1, reach is 1.1 and the limit 0.9. From a gap of
        // 0.95, any step into the other is corrected. From a gap of 0.6, a step to 0.7 is left
        // alone and one to 0.5 is corrected.
        if (gap >= reach - 2 * least || GroundDistance(unit.Place(), other->Place()) < gap) {
            if (CMath::GetMinRadians(DirectionTo(before, other->Place()), direction) <=
                CMath::AngleToRadian(Settings->OBJECT_MOVE_BLOCK_ELASTIC_ANGLE)) {
                unit.Body->Transport(before);
            } else {
                // Puts the unit on a circle around the other one, on the side of the place it
                // wanted. With the other at (0, 0), a reach of 1.1 and a wanted place of (0.6,
                // 0.6), it lands near (0.78, 0.78).
                slideTo(MovedBy(other->Place(), DirectionTo(other->Place(), after), reach));
                // If the slide ends in a third unit, the whole step is given up, so no unit is
                // pushed from one into the next.
                if (const Unit* const next = OtherAt(unit); next != nullptr && next != other)
                    unit.Body->Transport(before);
            }
        }
    }
    // A slide counts as a step, even if it leads elsewhere than asked.
    return unit.Place() != before;
}

bool World::WalkTo(Unit& unit, const Vector3& goal, float near) {
    const float left = GroundDistance(unit.Place(), goal);
    const float step = Geometry::MotionHelper::GetDistance(IntervalMS, unit.MoveSpeedSEC());
    // False means that the unit did not walk, either because it is near enough or because it has
    // no speed. A caller who needs to know which must measure the distance.
    if (left <= near || step <= 0) return false;
    // As long as the goal has moved by a metre at most, the old way will do.
    if (unit.Way == nullptr || GroundDistance(unit.Goal, goal) > 1) {
        unit.Goal = goal;
        Astar::FindPathParams limit;
        limit.StepLimit = Settings->AI_FIND_PATH_STEP_LIMIT;
        auto* const finder = Ground->PathFinder();
        // Without a way the unit heads straight for the goal, and the next call searches again.
        unit.Way = finder != nullptr ? finder->FindPathByPos(unit.Place(), goal, &limit) : nullptr;
    }
    // Points within one step count as reached, so the unit does not turn back for a point that it
    // would overshoot.
    while (unit.Way != nullptr && GroundDistance(unit.Place(), unit.Way->Position()) <= step)
        unit.Way = unit.Way->Next();
    const Vector3 next = unit.Way != nullptr ? unit.Way->Position() : goal;
    unit.Direction = DirectionTo(unit.Place(), next);
    // Ends at the nearest of three limits. With a step of 0.5, 1.2 left, a near of 1 and the next
    // point 0.8 away, the unit moves by 0.2.
    if (!Step(unit, unit.Direction, std::min({step, left - near, GroundDistance(unit.Place(), next)}))) {
        // Something blocks the way, so it is dropped, and the next call looks for another from
        // here.
        unit.Way = nullptr;
        return false;
    }
    unit.State = UnitActionStatus::Move;
    return true;
}

void World::PutAt(Unit& unit, const Vector3& place) {
    unit.Body->Transport(place);
    unit.Way = nullptr;
    // Only a unit that its client moves has reports to be held back; for the others PutAt stays
    // empty.
    if (unit.Mode != Messages::SyncMode::ForceByServer) unit.PutAt = place;
    auto& news = Tell<Messages::UnitForceSyncPosEvent>(unit);
    news.Position = place;
    // The message takes the direction and states as they are now, so a caller who changes them
    // must do so before this call.
    news.Direction = unit.Direction;
    news.UnitMainState = static_cast<std::uint8_t>(unit.State);
    news.UnitSubState = unit.SubState;
}

void World::Rest(Unit& unit) {
    unit.Stick.reset();
    unit.Way = nullptr;
    // A state that control cannot move is kept, so resting does not cut it short.
    if (Misc::StateHelper::IsControlMoveable(unit.State)) unit.State = UnitActionStatus::Idle;
}

}  // namespace Varnis::Game3D::Host
