#pragma once

#include <cstdint>
#include <functional>
#include <map>
#include <optional>
#include <string>
#include <vector>

#include "zone/host/Combat.h"
#include "zone/host/Lives.h"
#include "zone/host/ZoneState.h"
#include "zone/messages/SystemMessages.schema.h"

namespace Varnis::Game3D::Host {

// A zone as its server runs it: one scene of a data root, with all units, items and spells in it. Its rules
// come from the templates alone. In each step, players get one batch with all news.
//
// Only one thread may use a zone and its data root, whose scenes are read without a lock.
class Zone {
public:
    struct Settings {
        // Who moves the units of players: the zone, or their clients.
        Messages::SyncMode Mode = Messages::SyncMode::MoveByClient_PreSkillByClient;
        std::uint64_t Seed = 1;
        // The usual length of a step.
        std::int32_t UpdateMS = 50;
        // The folder with the terrains of scenes, which are in res/.
        std::string EditorDir = "data/GameEditor";
    };

    // A player who enters, with what he brings from the former zone.
    struct Visitor {
        Text Uuid;
        Text Name;
        std::uint8_t Force = 1;
        Text At =
            nullptr;  // the object of the scene where the player arrives; null for the start of his force
        std::int32_t HP = 0;  // 0 for full points
        std::vector<Slot> Bag = {};
    };
    using Mail = std::function<void(const Ref<Messages::PackNotify>& news)>;

    // Raises an Exception if there is no such scene.
    Zone(Orbel::Data::ZoneEditor::EditorTemplates& root, std::int32_t scene, std::string uuid,
         const Settings& settings);

    const std::string& Uuid() const { return uuid_; }
    const Orbel::Data::ZoneEditor::SceneData& Scene() const { return *world_.Scene; }
    // The time since the zone began, in milliseconds. Each batch contains it.
    std::int64_t Time() const { return world_.Now; }

    // The next step sends the player everything that is there. A player who is already here keeps his unit
    // and place, as after a lost connection.
    void Enter(Visitor visitor, Mail mail);
    // The unit of the player stays, and nobody moves it.
    void LoseConnection(const Text& uuid);
    // Without a value if the player is not here.
    std::optional<Visitor> Leave(const Text& uuid);

    // Does what a player's client asks for. Something that no correct client sends, such as a position that
    // is not finite, raises an InvalidDataException.
    void Act(const Text& uuid, const Messages::BattleAction& action);
    // Lets time pass, and sends the news of this step to all players.
    void Update(std::int32_t intervalMS);

    // Called after a step for each player who stands at a way to another scene.
    std::function<void(const Text& uuid, std::int32_t scene, const Text& at)> OnTransport;
    // Called after the news of a step were sent to all players. State then returns what they know.
    std::function<void()> OnTold;

    // For the program that runs the zone. Unknown markers are ignored.
    void Open(const Text& decoration, bool isOpen);
    void Mark(const Text& marker, const Text& tag);
    void SetVariable(const Text& key, const Value& value);
    // Adds a unit without a player, and returns its id. 0 if there is no such template.
    std::uint32_t AddUnit(std::int32_t templateID, std::uint8_t force, const Vector3& place);

    // Null if there is none.
    const Unit* PlayerUnit(const Text& uuid) const;
    const Unit* FindUnit(std::uint32_t id) const;
    // The zone as this player has been told.
    ZoneState State(const Text& uuid) const;

private:
    struct Member {
        std::uint32_t Unit;
        Mail Send;
        std::uint64_t Batches = 0;
        // The client knows nothing of the zone yet.
        bool IsNew = true;
    };

    // One function for each kind of action. Other kinds are ignored.
    template <class... Actions>
    bool DoOneOf(Unit& unit, const Messages::BattleAction& action);
    void Do(Unit& unit, const Messages::UnitAxisAction& action);
    void Do(Unit& unit, const Messages::UnitUpdatePosAction& action);
    void Do(Unit& unit, const Messages::UnitFaceToAction& action);
    void Do(Unit& unit, const Messages::UnitStopMoveAction& action);
    void Do(Unit& unit, const Messages::UnitJumpAction& action);
    void Do(Unit& unit, const Messages::UnitSetSyncModeAction& action);
    void Do(Unit& unit, const Messages::UnitSetSubStateAction& action);
    void Do(Unit& unit, const Messages::UnitClientCustomMoveAction& action);
    void Do(Unit& unit, const Messages::UnitLaunchSkillRequest& request);
    void Do(Unit& unit, const Messages::UnitFocuseTargetAction& action);
    void Do(Unit& unit, const Messages::UnitGuardAction& action);
    void Do(Unit& unit, const Messages::UnitFollowTargetAction& action);
    void Do(Unit& unit, const Messages::UnitCancelBuffAction& action);
    void Do(Unit& unit, const Messages::UnitPickObjectAction& action);
    void Do(Unit& unit, const Messages::UnitStopPickObjectAction& action);
    void Do(Unit& unit, const Messages::UnitUseItemAction& action);
    void Do(Unit& unit, const Messages::UnitGetStatisticRequest& request);
    void Do(Unit& unit, const Messages::ChatAction& action);
    void Do(Unit& unit, const Messages::Ping& ping);

    void Guard(Unit& unit, bool isOnGuard);
    void Move(Unit& unit);
    bool IsReachable(const Unit& unit, Vector3 place) const;
    void LookForTransports();

    void TellAll();
    Ref<Messages::BattleNotify> Places();
    // Adds all that a client has to know when its player enters.
    void TellEverything(const Unit& actor, Messages::PackNotify& pack) const;

    const std::string uuid_;
    const Settings settings_;
    World world_;
    Combat combat_;
    Lives lives_;
    std::map<std::string, Member> members_;
};

}  // namespace Varnis::Game3D::Host
