#pragma once

#include <algorithm>
#include <map>
#include <string>
#include <vector>

#include "framework/core/util/Random.h"
#include "zone/data/ZoneConfig.schema.h"
#include "zone/data/root/EditorTemplates.h"
#include "zone/host/Objects.h"
#include "zone/messages/ZoneNotifies.schema.h"

namespace Varnis::Game3D::Host {

// What there is in a zone, how it moves, and what is still to be told about it. The rules stand above: Combat
// and Lives. All for Zone alone.
class World {
public:
    // The names of terrain files follow `editorDir`, without anything between the two.
    World(Orbel::Data::ZoneEditor::EditorTemplates& root, const std::string& editorDir, std::int32_t scene,
          std::uint64_t seed);

    const Ref<Orbel::Data::ZoneEditor::SceneData> Scene;
    Template::TemplateManager& Templates;
    const Ref<Template::Config> Settings;
    const Ref<Geometry::Terrain::ITerrainWorld> Ground;
    Varnis::Random Random;

    Moment Now = 0;
    // How long the step of this moment is.
    std::int32_t IntervalMS = 0;
    // Who comes during a walk through them is walked through as well; who leaves stays until Sweep.
    std::map<std::uint32_t, Unit> Units;
    std::map<std::uint32_t, Item> Items;
    std::map<std::uint32_t, Spell> Spells;
    std::map<std::string, Marker> Markers;
    std::map<std::string, Value> Variables;

    // ---- News, which travel behind the step

    struct News {
        Ref<Messages::BattleNotify> Message;
        std::uint32_t Only = 0;  // the unit of the player who gets it; 0 for everybody
    };
    std::vector<News> Untold;

    // Whoever tells something fills the message.
    template <class Message>
    Message& Tell() {
        const auto message = MakeRef<Message>();
        Untold.push_back({message});
        return *message;
    }
    template <class Message>
    Message& Tell(const ZoneObject& about) {
        Message& message = Tell<Message>();
        message.object_id = about.Id;
        return message;
    }
    // Nothing is sent when the zone moves the unit.
    template <class Message>
    Message& TellOnly(const Unit& player) {
        Message& message = Tell<Message>(player);
        Untold.back().Only = player.Id;
        return message;
    }

    // ---- Coming and going

    std::uint32_t NewId() { return ++lastId_; }
    // Stands there with all its points and the skills of its template. Null without such a template. Nobody
    // has been told.
    Unit* AddUnit(std::int32_t templateID, std::uint8_t force, const Vector3& place, float direction);
    Item* AddItem(std::int32_t templateID, std::uint8_t force, const Vector3& place);
    void Remove(ZoneObject& object);
    void Sweep();

    // Null for those that have gone, and for 0.
    Unit* Find(std::uint32_t id);
    const Unit* Find(std::uint32_t id) const;
    Item* FindItem(std::uint32_t id);
    // Calls action(unit) for all that are alive and meet a ball.
    template <class Action>
    void ForEachNear(const Vector3& place, float radius, Action&& action) {
        for (auto& [id, unit] : Units) {
            if (!unit.IsAlive()) continue;
            // A unit can be hit at any height of its body.
            const float up = std::clamp(place.Z - unit.Place().Z, 0.0F, unit.Info->BodyHitHeight);
            if (Vector3::Distance(unit.Place() + Vector3(0, 0, up), place) <= radius + unit.Info->BodyHitSize)
                action(unit);
        }
    }
    bool IsTarget(const Unit& who, const Unit& target, Template::SkillTemplate_CastTarget expected) const;

    // What clients get of those that come.
    Ref<Messages::SyncUnitInfo> InfoOf(const Unit& unit) const;
    Ref<Messages::SyncItemInfo> InfoOf(const Item& item) const;
    Ref<Messages::AddSpellEvent> InfoOf(const Spell& spell) const;
    void Announce(Unit& unit);

    // ---- Moving

    // A step on the ground. Walls and others are in the way; it slides along them, and is false when the unit
    // stays where it is.
    bool Step(Unit& unit, float direction, float distance, bool isNoneTouch = false);
    // One step of a way to the goal, with the speed of the unit. False when it is there, or cannot go on.
    bool WalkTo(Unit& unit, const Vector3& goal, float near);
    // Puts it there for everybody, also for a client that moves it itself.
    void PutAt(Unit& unit, const Vector3& place);
    // Stops what it does by its own will.
    void Rest(Unit& unit);
    // The surface at a place; the place itself where there is none.
    Vector3 OnGround(Vector3 place) const;

private:
    const Marker* WallAt(const Unit& unit) const;
    const Unit* OtherAt(const Unit& unit) const;

    std::uint32_t lastId_ = 0;
};

float DirectionTo(const Vector3& from, const Vector3& to);
float GroundDistance(const Vector3& a, const Vector3& b);
Vector3 MovedBy(Vector3 place, float direction, float distance);

}  // namespace Varnis::Game3D::Host
