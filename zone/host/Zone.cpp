/*
 * Runs a zone in steps and tells its players what happened. Update sets the clock, lets lives and
 * combat act on each unit, moves it, and then sends a batch to each connected member before
 * removed objects are swept. Between steps, calls such as Enter, Open or SetVariable only change
 * the world and leave news in it, which go out at the next Update. A member outlives its
 * connection: LoseConnection hands its unit to the server, Enter with the same uuid gives it back,
 * and only Leave removes it.
 */
#include "zone/host/Zone.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "framework/core/collections/ArrayOf.h"
#include "zone/data/moves/MoveHelper.h"
#include "zone/data/records/StateHelper.h"
#include "zone/messages/PlayerNotifies.schema.h"
#include "zone/messages/UnitEvents.schema.h"
#include "zone/messages/ZoneNotifies.schema.h"

namespace Varnis::Game3D::Host {

namespace MoveHelper = Orbel::Data::Helper::MoveHelper;
using Messages::SyncMode;
using Orbel::Data::ZoneEditor::RegionData;
using Orbel::Data::ZoneEditor::SceneTransportAbilityData;

// combat_ is built from world_, and lives_ from both. Initialization follows the order in which
// the class declares its members, not this list, so that order has to be kept.
Zone::Zone(Orbel::Data::ZoneEditor::EditorTemplates& root, std::int32_t scene, std::string uuid,
           const Settings& settings)
    : uuid_(std::move(uuid)),
      settings_(settings),
      world_(root, settings.EditorDir, scene, settings.Seed),
      combat_(world_),
      lives_(world_, combat_) {}

// ---- Players

void Zone::Enter(Visitor visitor, Mail mail) {
    const std::string key = visitor.Uuid.Str();
    // A known uuid is a player who comes back. The unit goes on as it is, and the place, points
    // and bag of the visitor are ignored.
    if (const auto member = members_.find(key); member != members_.end()) {
        Unit& unit = *world_.Find(member->second.Unit);
        // Undoes the ForceByServer of LoseConnection, so that the client may move the unit again.
        unit.Mode = settings_.Mode;
        unit.PutAt.reset();
        member->second.Send = std::move(mail);
        // News of the steps in between were not kept for this player, so the next TellAll sends
        // the whole state instead.
        member->second.IsNew = true;
        return;
    }
    float direction = 0;
    Vector3 place = lives_.StartOf(visitor.Force, direction);
    // A marker replaces only the place. The direction remains that of StartOf.
    if (const auto marker = world_.Markers.find(visitor.At.Str()); marker != world_.Markers.end())
        place = marker->second.Data->Position();
    Unit* const unit = world_.AddUnit(world_.Settings->DEFAULT_UNIT, visitor.Force, place, direction);
    if (unit == nullptr) throw Exception("There is no unit for players.");
    unit->Name = visitor.Name;
    unit->Numbers.displayName = visitor.Name;
    unit->PlayerUUID = visitor.Uuid;
    unit->Mode = settings_.Mode;
    // With 0 points the unit keeps the full ones from AddUnit, so a visitor that Leave returned
    // with 0 comes in healthy.
    if (visitor.HP > 0) unit->SetHP(visitor.HP);
    if (!visitor.Bag.empty()) unit->Bag = std::move(visitor.Bag);
    // Announced only now that name, mode, points and bag are set.
    world_.Announce(*unit);
    // Entered last, so that the exception above leaves no member without a unit.
    members_[key] = {unit->Id, std::move(mail)};
}

void Zone::LoseConnection(const Text& uuid) {
    const auto member = members_.find(uuid.Str());
    if (member == members_.end()) return;
    // TellAll passes over members without Send. The unit stays in the world, where others can
    // still see and hit it.
    member->second.Send = nullptr;
    Unit& unit = *world_.Find(member->second.Unit);
    unit.Mode = SyncMode::ForceByServer;
    // Without this the unit would keep following the last movement its player chose, since Move
    // now carries it out on the server.
    world_.Rest(unit);
}

std::optional<Zone::Visitor> Zone::Leave(const Text& uuid) {
    const auto member = members_.extract(uuid.Str());
    if (!member) return std::nullopt;
    Unit& unit = *world_.Find(member.mapped().Unit);
    // Remove leaves the object in its map until Sweep, so the reference can still be read for the
    // result.
    world_.Remove(unit);
    return Visitor{uuid, unit.Name, unit.Force, nullptr, unit.Numbers.currentHP, unit.Bag};
}

const Unit* Zone::FindUnit(std::uint32_t id) const {
    return world_.Find(id);
}
const Unit* Zone::PlayerUnit(const Text& uuid) const {
    const auto member = members_.find(uuid.Str());
    return member != members_.end() ? FindUnit(member->second.Unit) : nullptr;
}

// ---- A step

void Zone::Update(std::int32_t intervalMS) {
    // Set before anything else, because moves, push times and the sent places all read them.
    world_.IntervalMS = intervalMS;
    world_.Now += intervalMS;
    for (auto& [id, unit] : world_.Units) {
        if (unit.IsGone) continue;
        lives_.Update(unit);
        // lives_.Update may have removed the unit, and a removed one must neither fight nor move.
        if (unit.IsGone) continue;
        combat_.Update(unit);
        Move(unit);
    }
    combat_.UpdateSpells();
    lives_.UpdateScene();
    TellAll();
    world_.Sweep();
    // Comes last because OnTransport may call Enter or Leave. Here no loop over units or members
    // is running, and what it changes is told in the next step.
    LookForTransports();
}

void Zone::Move(Unit& unit) {
    using Misc::StateHelper::IsControllable;
    // True while the client moves the unit. The server takes over in ForceByServer mode, on guard,
    // and in states that are neither controllable nor Skill.
    const bool isOwnMaster = unit.Mode != SyncMode::ForceByServer && !unit.IsOnGuard &&
                             (IsControllable(unit.State) || unit.State == UnitActionStatus::Skill);
    if (unit.Pushed && unit.Pushed->Until <= world_.Now) unit.Pushed.reset();
    if (isOwnMaster) {
        // A little distance can be saved up, since the messages of a client come in bursts.
        constexpr float BurstSEC = 0.75F;
        // The faster of walking and push counts, so that a client carrying out a push is not held
        // to walking speed.
        const float speed = std::max(unit.MoveSpeedSEC(), unit.Pushed ? unit.Pushed->SpeedSEC : 0);
        // Each step adds slightly more than the unit can cover, up to a cap: at speed 4 that is 4
        // * 0.75 + 0.5 = 3.5. When the speed falls to 2, the saved distance is cut to 2 at once.
        unit.Reach = std::min(unit.Reach + MoveHelper::GetDistance(world_.IntervalMS, speed * 1.05F),
                              speed * BurstSEC + 0.5F);
        return;
    }
    // A push goes before the stick, which has no effect until the push is over.
    if (unit.Pushed) {
        Push& push = *unit.Pushed;
        world_.Step(unit, push.Direction, MoveHelper::GetDistance(world_.IntervalMS, push.SpeedSEC),
                    push.IsNoneTouch);
        // After the step, so the changed speed counts from the next one.
        MoveHelper::Accelerate(world_.IntervalMS, push.SpeedSEC, push.SpeedAdd, push.SpeedAcc);
    } else if (unit.Stick && unit.IsAlive() &&
               (IsControllable(unit.State) || (unit.Playing && unit.Playing->Flags.IsControlMoveable))) {
        world_.Step(unit, *unit.Stick, MoveHelper::GetDistance(world_.IntervalMS, unit.MoveSpeedSEC()));
        // A skill being played or a jump keeps its own state while the stick moves the unit.
        if (!unit.Playing && !unit.Body->IsInTheAir()) unit.State = UnitActionStatus::Move;
    }
    // Also runs for a unit that is neither pushed nor steered. It has to come before the check
    // below, which then sees a landing in the same step.
    unit.Body->Update(world_.IntervalMS);
    if (unit.State == UnitActionStatus::Jump && !unit.Body->IsInTheAir()) unit.State = UnitActionStatus::Idle;
}

void Zone::LookForTransports() {
    if (!OnTransport) return;
    struct Journey {
        Text Who;
        Ref<SceneTransportAbilityData> Way;
    };
    // Collected first, since OnTransport may take the player out of members_ and so break a loop
    // over it.
    std::vector<Journey> journeys;
    for (const auto& [uuid, member] : members_) {
        const Unit* const unit = FindUnit(member.Unit);
        if (unit == nullptr || !unit->IsAlive()) continue;
        for (const Ref<RegionData>& region : *world_.Scene->Regions) {
            if (GroundDistance(unit->Place(), region->Position()) > region->Radius()) continue;
            const auto way = region->GetAbilityOf<SceneTransportAbilityData>();
            if (way != nullptr && (way->AcceptForceForAll || way->AcceptForce == unit->Force)) {
                journeys.push_back({unit->PlayerUUID, way});
                // The first region that accepts the unit wins, so a player gets one journey per
                // step even where regions overlap.
                break;
            }
        }
    }
    for (const auto& [who, way] : journeys) OnTransport(who, way->NextSceneID, way->NextScenePosition);
}

// ---- What clients hear

void Zone::TellAll() {
    for (auto& [id, unit] : world_.Units)
        if (!unit.IsGone && unit.Numbers.mask != 0) {
            // A copy, because the mask is cleared right after and the numbers go on changing.
            world_.Untold.push_back({MakeRef<Unit::Fields>(unit.Numbers)});
            unit.Numbers.mask = 0;
        }
    // Built once for all players: Places notes what it has told, so a second call would find no
    // changes.
    const Ref<Messages::BattleNotify> places = Places();
    // Emptied before sending, so that news caused by a send wait for the next step.
    const std::vector<World::News> news = std::exchange(world_.Untold, {});
    for (auto& [uuid, member] : members_) {
        if (!member.Send) continue;
        const auto pack = MakeRef<Messages::PackNotify>();
        // The whole state already contains the results of this step's news, so a new player gets
        // it in their place.
        if (std::exchange(member.IsNew, false))
            TellEverything(*world_.Find(member.Unit), *pack);
        else
            for (const World::News& one : news)
                if (one.Only == 0 || one.Only == member.Unit) pack->events->Add(one.Message);
        // This message also has the time of the step, so it is always there, at the end.
        pack->events->Add(places);
        // Counts only batches that were sent, and goes on after a reconnection: a player who lost
        // the connection after number 7 gets 8 next.
        pack->sequenceNo = ++member.Batches;
        // A copy, since sending may cut off the player and so remove the original.
        const Mail send = member.Send;
        // This may lead to LoseConnection, which keeps the entry, but must not lead to Leave,
        // which would take it away under the loop.
        send(pack);
    }
    if (OnTold) OnTold();
}

Ref<Messages::BattleNotify> Zone::Places() {
    const auto places = MakeRef<Messages::SyncPosEvent>();
    for (auto& [id, unit] : world_.Units) {
        if (unit.IsGone) continue;
        // What clients were told last. Only fields that differ are set, so a unit that just turns
        // sends its direction alone, and one that rests is left out.
        Messages::UnitSyncPos& told = unit.Told;
        told.Begin(id);
        if (told.Position() != unit.Place()) told.SetPosition(unit.Place());
        if (told.Direction() != unit.Direction) told.SetDirection(unit.Direction);
        const auto state = static_cast<std::uint8_t>(unit.State);
        if (told.UnitMainState() != state) told.SetUnitMainState(state);
        if (told.UnitSubState() != unit.SubState) told.SetUnitSubState(unit.SubState);
        if (told.IsDirty()) places->readed_units_pos->Add(told);
    }
    // Clients that move spells themselves need no places of them.
    if (settings_.Mode == SyncMode::ForceByServer)
        for (const auto& [id, spell] : world_.Spells) {
            // Spells have no record of what was told, so their full place goes out in each step.
            if (spell.IsGone) continue;
            Messages::UnitSyncPos place;
            place.Begin(id);
            place.SetPosition(spell.Place);
            place.SetDirection(spell.Direction);
            places->readed_units_pos->Add(place);
        }
    places->Init(places->readed_units_pos->Count(), world_.Now);
    return places;
}

// Fills the first batch of a player: first the scene, then the player's own unit, then the other
// objects, spells and flags.
void Zone::TellEverything(const Unit& actor, Messages::PackNotify& pack) const {
    const auto scene = MakeRef<Messages::ClientEnterScene>();
    scene->zoneUUID = uuid_;
    scene->sceneID = world_.Scene->ID;
    scene->spaceDivW = static_cast<float>(world_.Scene->SpaceDivW);
    scene->gravity = world_.Settings->GLOBAL_GRAVITY;
    scene->resVersion = world_.Templates.ResourceVersion;
    scene->stepHeight = world_.Ground->Terrain()->StepIntercept();
    pack.events->Add(scene);

    const auto lock = MakeRef<Messages::LockActorEvent>();
    lock->UnitData = world_.InfoOf(actor);
    lock->GameServerProp = actor.Info->Properties;
    lock->ServerUpdateInterval = settings_.UpdateMS;
    lock->ClientSyncObjectRange = static_cast<float>(world_.Settings->CLIENT_SYNC_UNIT_MIN_RANGE);
    lock->ClientSyncObjectOutRange = static_cast<float>(world_.Settings->CLIENT_SYNC_UNIT_MAX_RANGE);
    lock->ClientSyncMode = settings_.Mode;
    lock->Skills = MakeRef<Messages::PlayerSkillChangedEvent>();
    lock->Skills->object_id = actor.Id;
    std::vector<Messages::ClientStruct_UnitSkillStatus> skills;
    for (const SkillClock& skill : actor.Skills) {
        // The first skill becomes the base skill and the rest go into the list: A, B, C gives base
        // A and the list B, C. The status below covers all of them.
        if (lock->Skills->baseSkill == nullptr)
            lock->Skills->baseSkill = skill.Data();
        else
            lock->Skills->skills->Add(skill.Data());
        // Sends the time that has passed, not the time left: a cooldown of 5000 with 1200 left
        // gives 3800, and a ready skill gives the full 5000.
        skills.push_back({skill.Data()->ID, skill.Data()->CoolDownMS - skill.LeftCDTimeMS()});
    }
    lock->CurrentSkillStatus = ArrayOf(skills);
    std::vector<Messages::ClientStruct_UnitItemStatus> items;
    // Empty slots are sent with ID 0, so that the position in the list stays the position in the
    // bag.
    for (const Slot& slot : actor.Bag)
        items.push_back({slot.Item != nullptr ? slot.Item->ID : 0, slot.Count});
    lock->CurrentItemStatus = ArrayOf(items);
    std::vector<Ref<Messages::ClientStruct_ZoneEnvironmentVar>> variables;
    for (const auto& [key, value] : world_.Variables) {
        const auto variable = MakeRef<Messages::ClientStruct_ZoneEnvironmentVar>();
        variable->Key = key;
        variable->SyncToClient = true;
        variable->Value = value;
        variables.push_back(variable);
    }
    lock->CurrentZoneVars = ArrayOf(variables);
    pack.events->Add(lock);

    const auto objects = MakeRef<Messages::SyncObjectsEvent>();
    // The actor is left out because its data are already in the lock message.
    for (const auto& [id, unit] : world_.Units)
        if (!unit.IsGone && &unit != &actor) objects->Objects->Add(world_.InfoOf(unit));
    for (const auto& [id, item] : world_.Items)
        if (!item.IsGone) objects->Objects->Add(world_.InfoOf(item));
    pack.events->Add(objects);
    for (const auto& [id, spell] : world_.Spells)
        if (!spell.IsGone) pack.events->Add(world_.InfoOf(spell));

    const auto flags = MakeRef<Messages::SyncFlagsEvent>();
    for (const auto& [name, marker] : world_.Markers) {
        if (!marker.IsOpen) flags->ClosedDecorations->Add(name);
        // Only tags that differ from the scene data are sent.
        if (marker.Tag != marker.Data->Tag) flags->ChangedTags->Put(name, marker.Tag);
    }
    pack.events->Add(flags);
}

// ---- For the program that runs the zone

void Zone::Open(const Text& decoration, bool isOpen) {
    const auto marker = world_.Markers.find(decoration.Str());
    // Nothing is told for an unknown name, for a state that is already set, or for a marker that
    // is not a decoration.
    if (marker == world_.Markers.end() || marker->second.IsOpen == isOpen ||
        marker->second.Data.As<Orbel::Data::ZoneEditor::DecorationData>() == nullptr)
        return;
    marker->second.IsOpen = isOpen;
    auto& news = world_.Tell<Messages::DecorationChangedEvent>();
    news.Name = decoration;
    news.Enable = isOpen;
}

void Zone::Mark(const Text& name, const Text& tag) {
    const auto marker = world_.Markers.find(name.Str());
    // Unlike Open, this accepts any kind of marker.
    if (marker == world_.Markers.end() || marker->second.Tag == tag) return;
    marker->second.Tag = tag;
    auto& news = world_.Tell<Messages::FlagTagChangedEvent>();
    news.Name = name;
    news.Tag = tag;
}

void Zone::SetVariable(const Text& key, const Value& value) {
    // Creates the variable if the key is new. The message is sent even if the value stays the
    // same.
    world_.Variables[key.Str()] = value;
    auto& news = world_.Tell<Messages::SyncEnvironmentVarEvent>();
    news.Key = key;
    news.Value = value;
}

std::uint32_t Zone::AddUnit(std::int32_t templateID, std::uint8_t force, const Vector3& place) {
    Unit* const unit = world_.AddUnit(templateID, force, place, 0);
    // 0 can stand for failure, since Find knows no unit by that id.
    if (unit == nullptr) return 0;
    world_.Announce(*unit);
    return unit->Id;
}

}  // namespace Varnis::Game3D::Host
