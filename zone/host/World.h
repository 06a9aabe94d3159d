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

// The objects in a zone, how they move, and the messages about them that still have to be sent. The rules are
// in Combat and Lives. Only Zone uses these classes.
class World {
public:
    // The path of a terrain file is `editorDir`, directly followed by the name in the scene.
    World(Orbel::Data::ZoneEditor::EditorTemplates& root, const std::string& editorDir, std::int32_t scene,
          std::uint64_t seed);

    const Ref<Orbel::Data::ZoneEditor::SceneData> Scene;
    Template::TemplateManager& Templates;
    const Ref<Template::Config> Settings;
    const Ref<Geometry::Terrain::ITerrainWorld> Ground;
    Varnis::Random Random;

    Moment Now = 0;
    // The length of the present step.
    std::int32_t IntervalMS = 0;
    // A loop over one of these maps also reaches objects that are added during it. Removed objects stay until
    // Sweep.
    std::map<std::uint32_t, Unit> Units;
    std::map<std::uint32_t, Item> Items;
    std::map<std::uint32_t, Spell> Spells;
    std::map<std::string, Marker> Markers;
    std::map<std::string, Value> Variables;

    // ---- News, which are sent at the end of the step

    struct News {
        Ref<Messages::BattleNotify> Message;
        std::uint32_t Only = 0;  // the unit of the player who gets it; 0 for everybody
    };
    std::vector<News> Untold;

    // Adds a message to the news. The caller fills it.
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
    // Adds a message for one player. It is dropped if the unit has no player.
    template <class Message>
    Message& TellOnly(const Unit& player) {
        Message& message = Tell<Message>(player);
        Untold.back().Only = player.Id;
        return message;
    }

    // ---- Coming and going

    std::uint32_t NewId() { return ++lastId_; }
    // Adds a unit with full points and the skills of its template. Null if there is no such template. Clients
    // are told by Announce.
    Unit* AddUnit(std::int32_t templateID, std::uint8_t force, const Vector3& place, float direction);
    Item* AddItem(std::int32_t templateID, std::uint8_t force, const Vector3& place);
    void Remove(ZoneObject& object);
    void Sweep();

    // Null for objects that have gone, and for the id 0.
    Unit* Find(std::uint32_t id);
    const Unit* Find(std::uint32_t id) const;
    Item* FindItem(std::uint32_t id);
    // Calls action(unit) for all living units that touch a ball around `place`.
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

    // The messages by which clients learn of an object.
    Ref<Messages::SyncUnitInfo> InfoOf(const Unit& unit) const;
    Ref<Messages::SyncItemInfo> InfoOf(const Item& item) const;
    Ref<Messages::AddSpellEvent> InfoOf(const Spell& spell) const;
    void Announce(Unit& unit);

    // ---- Moving

    // Moves the unit on the ground. It slides along walls and, unless `isNoneTouch` is set, along other
    // units. False if the unit stays where it is.
    bool Step(Unit& unit, float direction, float distance, bool isNoneTouch = false);
    // Moves the unit by one step on its way to the goal. False if it is not farther away than `near`, or
    // cannot go on.
    bool WalkTo(Unit& unit, const Vector3& goal, float near);
    // Moves the unit to a place at once, also for a client that moves the unit itself.
    void PutAt(Unit& unit, const Vector3& place);
    // Ends the movement that the unit or its player has chosen.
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
