/*
 * Fills the scene with units and items and leads each unit through fighting, dying, coming back
 * and picking things up. The constructor adds the fixed objects, turns the spawn abilities of
 * regions into sources for UpdateScene, and hooks Fall into Combat. A deadly hit thus reaches
 * Fall, which sets DeadUntil, and Update later lets the unit rise or removes it. Update also
 * handles recovery, finished picking and the end of a stun before Think chooses between fighting,
 * following and patrolling. Fighting and using items lead back into Combat.
 */
#include "zone/host/Lives.h"

#include <algorithm>
#include <utility>

#include "base/geometry/CMath.h"
#include "zone/data/moves/DropItemGenerator.h"
#include "zone/data/records/StateHelper.h"
#include "zone/messages/UnitEvents.schema.h"

namespace Varnis::Game3D::Host {

using namespace Orbel::Data::ZoneEditor;

Lives::Lives(World& world, Combat& combat) : world_(world), combat_(combat) {
    // The handler holds this object's address, so the object must stay in place for as long as
    // Combat may report a death.
    combat.OnDeath = [this](Unit& unit, Unit* killer) { Fall(unit, killer); };
    const SceneData& scene = *world.Scene;
    for (const Ref<UnitData>& data : *scene.Units)
        if (Unit* const unit = data->Enable ? world.AddUnit(data->UnitTemplateID, data->Force,
                                                            data->Position(), data->Direction)
                                            : nullptr) {
            unit->Name = data->Name;
            unit->NextPoint = data->StartPointName;
        }
    for (const Ref<ItemData>& data : *scene.Items)
        if (data->Enable) world.AddItem(data->ItemTemplateID, data->Force, data->Position());
    // A region gives one source for each of its spawn abilities, and each source keeps its own
    // time and count. The start delay is used directly as a moment on the world's clock.
    for (const Ref<RegionData>& region : *scene.Regions) {
        if (!region->Enable) continue;
        for (const auto& units : region->GetAbilitiesOf<SpawnUnitAbilityData>())
            sources_.push_back({region, units, nullptr, units->StartTimeDelayMS, 0, {}});
        for (const auto& items : region->GetAbilitiesOf<SpawnItemAbilityData>())
            sources_.push_back({region, nullptr, items, items->StartTimeDelayMS, 0, {}});
    }
}

// Falls back from the force's own start region to the first one there is, and then to the origin.
// In that last case `direction` stays as the caller set it.
Vector3 Lives::StartOf(std::uint8_t force, float& direction) const {
    const auto starts = world_.Scene->GetStartRegions();
    Ref<RegionData> region = starts.Get(force);
    if (region == nullptr && starts.Count() > 0) region = (*starts.begin()).value;
    if (region == nullptr) return {};
    direction = region->GetAbilityOf<PlayerStartAbilityData>()->Direction;
    return region->Position();
}

// W and H are full sizes around the centre, so a W of 10 gives offsets from -5 to 5.
Vector3 Lives::PlaceIn(const RegionData& region) {
    Vector2 place(region.X, region.Y);
    if (region.IsRound())
        CMath::RandomPosInRound(world_.Random, place, region.R, place);
    else
        place = place + Vector2(static_cast<float>(world_.Random.NextDouble() - 0.5) * region.W,
                                static_cast<float>(world_.Random.NextDouble() - 0.5) * region.H);
    return world_.OnGround({place, region.Z});
}

void Lives::UpdateScene() {
    for (Source& source : sources_)
        if (source.Next <= world_.Now) Spring(source);
    for (auto& [id, item] : world_.Items)
        if (item.Until <= world_.Now) world_.Remove(item);
}

// One lambda serves units and items, which differ only in how `add` makes the object.
void Lives::Spring(Source& source) {
    const auto spring = [&](const auto& ability, const auto& kinds, auto&& add) {
        // Set before the early returns, so a source that is held back by a limit also waits for
        // its interval, which is at least a second.
        source.Next = world_.Now + std::max(ability.IntervalMS, 1000);
        // Forgets what has left the world. A dead unit still counts as alive here until the world
        // no longer finds it.
        std::erase_if(source.Alive, [&](std::uint32_t id) {
            return world_.Find(id) == nullptr && world_.FindItem(id) == nullptr;
        });
        // With WithoutAlive, a new wave comes only when nothing of the earlier ones is left.
        if (ability.WithoutAlive && !source.Alive.empty()) return;
        for (int i = 0; i < ability.OnceCount; ++i) {
            // Both limits are tested before each object, so a wave can stop halfway: with 3 alive,
            // a limit of 5 and OnceCount 4, at most 2 are added. A limit of 0 means none.
            if (ability.AliveLimit > 0 && static_cast<int>(source.Alive.size()) >= ability.AliveLimit) return;
            if (ability.TotalLimit > 0 && source.Total >= ability.TotalLimit) return;
            const auto& kind = *kinds[world_.Random.Next(kinds.Count())];
            // A failed chance uses up one of the OnceCount tries, so a wave may turn out smaller.
            if (world_.Random.NextDouble() * 100 >= kind.Percent) continue;
            if (const ZoneObject* const made = add(kind)) {
                source.Alive.push_back(made->Id);
                ++source.Total;
            }
        }
    };
    if (source.Units != nullptr && source.Units->UnitTemplates->Count() > 0) {
        const SpawnUnitAbilityData& ability = *source.Units;
        spring(ability, *ability.UnitTemplates, [&](const auto& kind) -> const ZoneObject* {
            const auto turned = static_cast<float>(world_.Random.NextDouble()) * CMath::PI_MUL_2;
            // A negative StartDirection asks for a random one.
            Unit* const unit = world_.AddUnit(kind.UnitTemplateID, ability.Force, PlaceIn(*source.Region),
                                              ability.StartDirection >= 0 ? ability.StartDirection : turned);
            if (unit == nullptr) return nullptr;
            if (!ability.UnitName.IsNullOrEmpty()) unit->Name = ability.UnitName;
            unit->NextPoint = ability.StartPointName;
            world_.Announce(*unit);
            return unit;
        });
    } else if (source.Items != nullptr && source.Items->ItemTemplates->Count() > 0) {
        spring(*source.Items, *source.Items->ItemTemplates, [&](const auto& kind) -> const ZoneObject* {
            return world_.AddItem(kind.ItemTemplateID, source.Items->Force, PlaceIn(*source.Region));
        });
    } else {
        // A source without any templates is put to rest for good, which also keeps an empty list
        // away from the random choice above.
        source.Next = Never;
    }
}

// ---- Units

void Lives::Fall(Unit& unit, Unit* killer) {
    ++unit.Fights.DeadCount;
    if (killer != nullptr)
        ++(unit.IsPlayer() ? killer->Fights.KillPlayerCount : killer->Fights.KillUnitCount);
    // Cleared directly, since StopPicking would set the state back to Idle on a dead unit.
    unit.Picking = 0;
    // The rebirth time goes first, and Update looks at it again when the time is over to choose
    // between Rise and removal.
    const int lies = unit.Info->RebirthTimeMS > 0 ? unit.Info->RebirthTimeMS : unit.Info->DeadTimeMS;
    unit.DeadUntil = world_.Now + lies;
    auto& news = world_.Tell<Messages::UnitDeadEvent>(unit);
    news.attacker_id = killer != nullptr ? killer->Id : 0;
    news.DeadTimeMS = lies;

    for (const auto& ability : *unit.Info->Abilities) {
        const auto drops = ability.As<Template::UnitDropItemAbility>();
        if (drops == nullptr) continue;
        // The experience goes to the killer alone, and without a killer it is lost.
        if (killer != nullptr && drops->GenExp > 0)
            killer->Set(&Unit::Fields::exp, Unit::Fields::MASK_EXP, killer->Numbers.exp + drops->GenExp);
        const std::vector<Ref<Misc::DropItemList>> lists(drops->DropItemsSet->begin(),
                                                         drops->DropItemsSet->end());
        Orbel::Data::Helper::DropItemGenerator generator(lists);
        for (const auto& [item, drop] : generator.Drop(world_.Templates, world_.Random)) {
            Vector2 place;
            CMath::RandomPosInRound(world_.Random, {unit.Place().X, unit.Place().Y}, drop->DropPosRange,
                                    place);
            // The item takes the killer's force, which Pick compares unless the item is for all.
            // Without a killer it is 0.
            world_.AddItem(item->ID, killer != nullptr ? killer->Force : 0, {place, unit.Place().Z});
        }
    }
}

void Lives::Rise(Unit& unit) {
    // Without this, the next Update would find the moment still past and remove the unit, which is
    // alive by then.
    unit.DeadUntil = Never;
    unit.SetHP(unit.Numbers.maxHP);
    unit.SetMP(unit.Numbers.maxMP);
    unit.State = UnitActionStatus::Idle;
    world_.Tell<Messages::UnitRebirthEvent>(unit);
    world_.PutAt(unit, unit.Home);
}

void Lives::Update(Unit& unit) {
    // DeadUntil is tested first, and both ways out return, so nothing below works on a unit that
    // has just been removed.
    if (unit.DeadUntil <= world_.Now) {
        // This moment also ends the life of a summoned unit. Players always come back.
        if (!unit.IsAlive() && (unit.Info->RebirthTimeMS > 0 || unit.IsPlayer())) return Rise(unit);
        return world_.Remove(unit);
    }
    if (!unit.IsAlive()) return;
    if (unit.Recover != nullptr && unit.Recover->IdleRecover() && unit.NextRecovery <= world_.Now) {
        unit.NextRecovery = world_.Now + unit.Recover->RecoveryIntervalMS;
        // HP only recovers while the unit has no prey; MP recovers during a fight as well.
        if (unit.Prey == 0) unit.SetHP(unit.Numbers.currentHP + unit.Recover->HealthRecoveryPoint);
        unit.SetMP(unit.Numbers.currentMP + unit.Recover->ManaRecoveryPoint);
    }
    if (unit.Picking != 0 && unit.PicksUntil <= world_.Now) {
        Item* const item = world_.FindItem(unit.Picking);
        // The picking is ended before the item is handed over. The item may be gone by now, as
        // Pick does not reserve it, and then the unit gets nothing.
        StopPicking(unit, nullptr);
        if (item != nullptr) GetItem(unit, *item);
    }
    if (unit.State == UnitActionStatus::Damage && unit.HurtUntil <= world_.Now) {
        unit.State = UnitActionStatus::Idle;
        // The client has not followed every step of the push.
        if (unit.Mode != Messages::SyncMode::ForceByServer) world_.PutAt(unit, unit.Place());
    }
    if (!unit.IsPlayer() || unit.IsOnGuard) Think(unit);
}

// Fighting goes before following, and following before patrolling. A unit that plays a skill,
// can't be controlled or is resting decides nothing in this step.
void Lives::Think(Unit& unit) {
    if (unit.Playing || !Misc::StateHelper::IsControllable(unit.State) || unit.RestsUntil > world_.Now)
        return;
    if (Fight(unit)) return;
    if (const Unit* const friendly = world_.Find(unit.Follows)) {
        if (!world_.WalkTo(unit, friendly->Place(), world_.Settings->PET_FOLLOW_DISTANCE_MIN))
            world_.Rest(unit);
        return;
    }
    Patrol(unit);
}

bool Lives::Fight(Unit& unit) {
    if (unit.Guard == nullptr || unit.Skills.empty()) return false;
    Unit* prey = world_.Find(unit.Prey);
    const float limit = unit.Guard->GuardRangeLimit;
    // Gives up prey that has gone too far from Home, not from the unit: with a limit of 20 and a
    // GuardRange of 8, beyond 28. A limit of 0 sets no bound.
    if (prey == nullptr || !prey->IsAlive() ||
        (limit > 0 && GroundDistance(prey->Place(), unit.Home) > limit + unit.Guard->GuardRange)) {
        prey = nullptr;
        world_.ForEachNear(unit.Place(), unit.Guard->GuardRange, [&](Unit& other) {
            // Players and non-players only seek out each other, never their own kind, and leave
            // NPCs alone. Prey set by Combat::Hit does not pass through this test.
            if (other.IsPlayer() != unit.IsPlayer() && other.Force != unit.Force &&
                other.Info->UType != Template::UnitType::TYPE_NPC &&
                (prey == nullptr ||
                 GroundDistance(other.Place(), unit.Place()) < GroundDistance(prey->Place(), unit.Place())))
                prey = &other;
        });
        // The 0 matters too: it lets the idle HP recovery in Update start again and the next
        // attacker become prey.
        unit.Prey = prey != nullptr ? prey->Id : 0;
    }
    if (prey == nullptr) return false;
    // Only the first skill in the list is used for fighting.
    const Template::SkillTemplate& skill = *unit.Skills.front().Data();
    const float reach = skill.AttackRange() + unit.Info->BodySize;
    // Walks up to nine tenths of the reach, so with a reach of 2 it aims for 1.8 and a small move
    // of the prey doesn't put it out of range at once.
    if (GroundDistance(unit.Place(), prey->Place()) > reach &&
        world_.WalkTo(unit, prey->Place(), reach * 0.9F))
        return true;
    world_.Rest(unit);
    unit.Direction = DirectionTo(unit.Place(), prey->Place());
    // The result is not needed: while the skill is cooling down, the unit stays turned to its prey
    // and tries again in a later step. Returning true keeps it from wandering off.
    combat_.Launch(unit, skill.ID, prey->Id, prey->Place());
    return true;
}

void Lives::Patrol(Unit& unit) {
    constexpr int PauseMS = 1000;
    const auto point = world_.Scene->GetFlagByName<PointData>(unit.NextPoint);
    // Without a point to go to, the unit returns to its Home and stays there.
    if (unit.NextPoint.IsNullOrEmpty() || point == nullptr) {
        if (!world_.WalkTo(unit, unit.Home, 0.5F)) world_.Rest(unit);
        return;
    }
    if (world_.WalkTo(unit, point->Position(), 0.5F)) return;
    world_.Rest(unit);
    // Think does nothing until this moment, so the unit doesn't look for prey during the pause
    // either.
    unit.RestsUntil = world_.Now + PauseMS;
    // A point without successors stays the goal, so the unit remains there.
    if (point->NextNames->Count() > 0)
        unit.NextPoint = (*point->NextNames)[world_.Random.Next(point->NextNames->Count())];
}

// ---- Items

bool Lives::Pick(Unit& unit, std::uint32_t id) {
    const Item* const item = world_.FindItem(id);
    // One picking at a time, and none during a skill. The distance is measured only now, at the
    // start; Update doesn't test it again when the time is over.
    if (item == nullptr || item->Pickable == nullptr || unit.Picking != 0 || unit.Playing ||
        !Misc::StateHelper::IsControllable(unit.State) ||
        (!item->Pickable->DropForAll && item->Force != unit.Force) ||
        GroundDistance(item->Place, unit.Place()) > unit.Numbers.pickRange + item->Info->BodySize)
        return false;
    world_.Rest(unit);
    unit.State = UnitActionStatus::Pick;
    unit.Picking = id;
    unit.PicksUntil = world_.Now + item->Pickable->PickTimeMS;
    auto& news = world_.Tell<Messages::UnitStartPickObjectEvent>(unit);
    news.PickTimeMS = item->Pickable->PickTimeMS;
    news.PickObjectID = id;
    return true;
}

void Lives::StopPicking(Unit& unit, const Text& reason) {
    // Taking the old value and clearing it in one go makes a second call do nothing, so the state
    // is not reset and no second event is sent.
    if (std::exchange(unit.Picking, 0) == 0) return;
    unit.State = UnitActionStatus::Idle;
    world_.Tell<Messages::UnitStopPickObjectEvent>(unit).StopReason = reason;
}

void Lives::GetItem(Unit& unit, Item& item) {
    // Holds the template by itself, because it is still needed after the item has been removed.
    const Ref<Template::ItemTemplate> info = item.Info;
    auto slot = unit.Bag.end();
    if (!info->GotOnUse) {
        // Looks for a stack of the same item first and then for an empty slot. The count is tested
        // as well, since UseItem leaves the old item in a slot that it has emptied.
        slot = std::ranges::find_if(unit.Bag,
                                    [&](const Slot& one) { return one.Count > 0 && one.Item == info; });
        if (slot == unit.Bag.end()) slot = std::ranges::find(unit.Bag, 0, &Slot::Count);
        if (slot == unit.Bag.end()) return;  // the bag is full, so the item stays where it is
    }
    world_.TellOnly<Messages::UnitGotZoneItemEvent>(unit).ItemObjectID = item.Id;
    world_.Remove(item);
    // An item that is used on getting it never enters the bag, so `slot` is not touched on this
    // way.
    if (info->GotOnUse) return Use(unit, *info);
    slot->Item = info;
    ++slot->Count;
    auto& news = world_.TellOnly<Messages::UnitSyncInventoryItemEvent>(unit);
    news.ItemTemplateID = info->ID;
    news.Index = static_cast<std::int32_t>(slot - unit.Bag.begin());
    news.Count = slot->Count;
}

void Lives::UseItem(Unit& unit, std::int32_t index, std::int32_t count) {
    if (index < 0 || static_cast<std::size_t>(index) >= unit.Bag.size() || !unit.IsAlive()) return;
    Slot& slot = unit.Bag[static_cast<std::size_t>(index)];
    // As count is at least 1, an empty slot is refused here, before its item is read.
    if (count < 1 || slot.Count < count) return;
    const Ref<Template::ItemTemplate> item = slot.Item;
    // The whole count leaves the bag before the first use takes effect, and the client hears of it
    // in one message.
    slot.Count -= count;
    auto& news = world_.TellOnly<Messages::UnitSyncInventoryItemEvent>(unit);
    news.ItemTemplateID = item->ID;
    news.Index = index;
    news.Count = slot.Count;
    for (int i = 0; i < count; ++i) Use(unit, *item);
}

// Works through each usable ability of the item, with the unit as the sender of its own buffs. The
// spell is launched without a target or a place.
void Lives::Use(Unit& unit, const Template::ItemTemplate& item) {
    for (const auto& ability : *item.Abilities) {
        const auto use = ability.As<Template::ItemUseable>();
        if (use == nullptr) continue;
        for (const auto& buff : *use->UseBuffs) combat_.AddBuff(unit, buff, unit.Id);
        if (use->UseSpell != nullptr) combat_.LaunchSpell(unit, use->UseSpell, 0, {});
        if (use->UseSummon != nullptr) combat_.Summon(unit, use->UseSummon);
    }
    world_.TellOnly<Messages::UnitUseItemEvent>(unit).ItemTemplateID = item.ID;
}

}  // namespace Varnis::Game3D::Host
