#pragma once

#include <cstdint>
#include <limits>
#include <optional>
#include <set>
#include <string>
#include <vector>

#include "framework/voxel/terrain/ITerrainWorld.h"
#include "zone/data/BuffTemplates.schema.h"
#include "zone/data/SceneObjects.schema.h"
#include "zone/data/SkillTemplates.schema.h"
#include "zone/data/UnitTemplates.schema.h"
#include "zone/data/moves/PopupKeyFrames.h"
#include "zone/data/moves/SkillClock.h"
#include "zone/messages/ObjectRecords.schema.h"
#include "zone/messages/UnitActions.schema.h"
#include "zone/replica/units/UnitSkillAction.h"

// The objects of a zone, for Zone and its parts only. A Moment is the time since the zone began, in
// milliseconds.
namespace Varnis::Game3D::Host {

namespace Messages = Orbel::Data::Message;
namespace Misc = Orbel::Data::Misc;
namespace Template = Orbel::Data::Template;
using Geometry::Vector2;
using Geometry::Vector3;
using Misc::UnitActionStatus;
using Orbel::Data::Helper::SkillClock;
using Slave::Layer::SkillActionFlags;
using Moment = std::int64_t;
constexpr Moment Never = std::numeric_limits<Moment>::max();

struct ZoneObject {
    virtual ~ZoneObject() = default;

    std::uint32_t Id = 0;
    // Whether the object has left: clients have been told, and other objects ignore it.
    bool IsGone = false;
};

// A skill that is being played, action by action.
struct Play {
    Ref<Template::SkillTemplate> Skill;
    // The index of the present action, and the index behind the last one.
    int Action = 0;
    int EndOfActions = 0;
    // The time that has passed of the action. If the client was ahead with this skill, it begins below 0, by
    // the time that the former skill still needs.
    int PassMS = 0;
    int EndOfActionMS = 0;
    float Rate = 1;
    Orbel::Data::Helper::PopupKeyFrames<Template::UnitActionData_KeyFrame> Frames;
    std::uint32_t Target = 0;
    std::optional<Vector3> TargetPlace;
    // What the skill permits at the moment.
    SkillActionFlags Flags;
    // Whether the client of the player is known to play the skill, too.
    bool IsKnown = false;
};

struct Buff {
    Ref<Template::BuffTemplate> Data;
    std::uint32_t Sender;
    std::int32_t Level;
    std::uint8_t Layers;
    Moment Since;
    Moment Until;
    Moment NextHit;
};

struct Aura {
    Ref<Template::AuraTemplate> Data;
    Moment Since;
    Moment Until;
    Moment NextGift;
};

// A movement that a unit cannot resist: it was hit, or one of its skills carries it.
struct Push {
    float Direction;
    float SpeedSEC;
    float SpeedAdd;
    float SpeedAcc;  // percent of the speed itself, per second
    Moment Until;
    bool IsNoneTouch;
};

struct Slot {
    Ref<Template::ItemTemplate> Item;
    std::int32_t Count = 0;
};

struct Unit : ZoneObject {
    using Fields = Messages::UnitFieldChangedEvent;

    Ref<Template::UnitInfo> Info;
    Text Name;
    Text PlayerUUID;  // null for units without a player
    std::uint8_t Force = 0;
    Vector3 Home;

    // The first ability of each kind, or null.
    Ref<Template::UnitMotionAbility> Motion;
    Ref<Template::UnitGuardAbility> Guard;
    Ref<Template::UnitRecoverAbility> Recover;
    Ref<Template::UnitSkillAbility> Skilled;

    Ref<Geometry::Terrain::ITerrainAgent> Body;
    float Direction = 0;
    UnitActionStatus State = UnitActionStatus::Idle;
    Text SubState;
    // The place, direction and states that clients know.
    Messages::UnitSyncPos Told;
    // The mask names the fields that clients do not know yet.
    Fields Numbers;

    std::vector<SkillClock> Skills;
    std::optional<Play> Playing;
    // When the last skill would have been over if the client had not been ahead.
    Moment PlaysUntil = 0;
    std::vector<Buff> Buffs;
    std::vector<Aura> Auras;
    std::optional<Push> Pushed;
    std::vector<Slot> Bag;
    Messages::UnitStatisticData Fights;

    Moment HurtUntil = 0;
    Moment NextRecovery = 0;
    Moment DeadUntil = Never;
    std::uint32_t Picking = 0;
    Moment PicksUntil = 0;

    // The direction in which the player pushes the stick, in radians. Without a value while it is not pushed.
    std::optional<float> Stick;
    // Whether the unit of a player fights by itself, as all units without a player do.
    bool IsOnGuard = false;
    std::uint32_t Prey = 0;
    std::uint32_t Follows = 0;
    // The way that the unit takes, the end of that way, and the point of the scene to which its patrol leads.
    Ref<Geometry::Terrain::ITerrainWayPoint> Way;
    Vector3 Goal;
    Text NextPoint;
    Moment RestsUntil = 0;

    // Who moves the unit: the zone, or its client. A client may move the unit by `Reach` at once. After the
    // zone has put the unit somewhere, nothing that the client says about its place counts until the client
    // is at PutAt.
    Messages::SyncMode Mode = Messages::SyncMode::ForceByServer;
    float Reach = 0;
    std::optional<Vector3> PutAt;

    const Vector3& Place() const { return Body->Position(); }
    bool IsAlive() const { return !IsGone && Numbers.currentHP > 0; }
    float MoveSpeedSEC() const { return Numbers.currentSpeed * Numbers.currentFMR; }
    bool IsPlayer() const { return !PlayerUUID.IsNullOrEmpty(); }

    template <class T>
    void Set(T Fields::*field, std::uint32_t mask, std::type_identity_t<T> value) {
        if (Numbers.*field == value) return;
        Numbers.*field = std::move(value);
        Numbers.mask |= mask;
    }
    void SetHP(std::int32_t value) {
        Set(&Fields::currentHP, Fields::MASK_HP, std::clamp(value, 0, Numbers.maxHP));
    }
    void SetMP(std::int32_t value) {
        Set(&Fields::currentMP, Fields::MASK_MP, std::clamp(value, 0, Numbers.maxMP));
    }
};

struct Item : ZoneObject {
    Ref<Template::ItemTemplate> Info;
    Ref<Template::ItemPickable> Pickable;
    std::uint8_t Force = 0;
    Vector3 Place;
    Moment Until = Never;
};

struct Spell : ZoneObject {
    Ref<Template::SpellTemplate> Info;
    Ref<Misc::LaunchSpell> Launch;
    std::uint32_t Launcher = 0;
    std::uint32_t Target = 0;
    std::optional<Vector3> TargetPlace;
    Vector3 Place;
    float Direction = 0;
    float SpeedSEC = 0;
    Moment Since = 0;
    Moment NextHit = 0;
    int Hits = 0;
    std::set<std::uint32_t> Met;
    Orbel::Data::Helper::PopupKeyFrames<Template::SpellTemplate_KeyFrame> Frames;
};

// An object of the scene that designers have placed.
struct Marker {
    Ref<Orbel::Data::ZoneEditor::SceneObjectData> Data;
    bool IsOpen;  // false for a decoration that is closed
    Text Tag;
    Ref<Misc::IZoneShape> Wall;  // null if it stops nobody
};

}  // namespace Varnis::Game3D::Host
