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

// A zone as its server runs it: one scene of a data root, with all units, items and spells in it. What
// happens there goes by the templates alone. Players hear of it in batches, one for each step.
//
// One thread uses it and its data root, whose scenes are read without a lock.
class Zone {
public:
    struct Settings {
        // Who moves the units of players: the zone, or their clients.
        Messages::SyncMode Mode = Messages::SyncMode::MoveByClient_PreSkillByClient;
        std::uint64_t Seed = 1;
        // How long a step usually is.
        std::int32_t UpdateMS = 50;
        // Where the terrains of scenes lie: res/ is in there.
        std::string EditorDir = "data/GameEditor";
    };

    // Whoever comes, with what he brings from the zone before.
    struct Visitor {
        Text Uuid;
        Text Name;
        std::uint8_t Force = 1;
        Text At = nullptr;    // the object of the scene where he arrives; null for where his force starts
        std::int32_t HP = 0;  // 0 for all that his unit has
        std::vector<Slot> Bag = {};
    };
    using Mail = std::function<void(const Ref<Messages::PackNotify>& news)>;

    // A scene that is not there raises an Exception.
    Zone(Orbel::Data::ZoneEditor::EditorTemplates& root, std::int32_t scene, std::string uuid,
         const Settings& settings);

    const std::string& Uuid() const { return uuid_; }
    const Orbel::Data::ZoneEditor::SceneData& Scene() const { return *world_.Scene; }
    // Since it began, as its batches tell it.
    std::int64_t Time() const { return world_.Now; }

    // He gets all that is there with the next step. One who is here already goes on where he is, as after a
    // lost connection.
    void Enter(Visitor visitor, Mail mail);
    // His unit stays, and nobody moves it.
    void LoseConnection(const Text& uuid);
    // Nothing for somebody who is not here.
    std::optional<Visitor> Leave(const Text& uuid);

    // What a player wants. What no client sends, as places that are no numbers, raises a
    // InvalidDataException.
    void Act(const Text& uuid, const Messages::BattleAction& action);
    // Tells whoever is here what has happened since the last step.
    void Update(std::int32_t intervalMS);

    // Raised behind a step: a player stands at a way to another scene.
    std::function<void(const Text& uuid, std::int32_t scene, const Text& at)> OnTransport;
    // Raised when a step has been told to everybody; State gives what they know now.
    std::function<void()> OnTold;

    // By who runs the zone. Markers that are not there, and what is so already, change nothing.
    void Open(const Text& decoration, bool isOpen);
    void Mark(const Text& marker, const Text& tag);
    void SetVariable(const Text& key, const Value& value);
    // The id of somebody who lives here from now on; 0 without such a template.
    std::uint32_t AddUnit(std::int32_t templateID, std::uint8_t force, const Vector3& place);

    // Null when there is none.
    const Unit* PlayerUnit(const Text& uuid) const;
    const Unit* FindUnit(std::uint32_t id) const;
    // As this player has been told.
    ZoneState State(const Text& uuid) const;

private:
    struct Member {
        std::uint32_t Unit;
        Mail Send;
        std::uint64_t Batches = 0;
        // Knows nothing yet.
        bool IsNew = true;
    };

    // What each kind of action does; those of other kinds change nothing.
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
    // All that somebody has to know who comes now.
    void TellEverything(const Unit& actor, Messages::PackNotify& pack) const;

    const std::string uuid_;
    const Settings settings_;
    World world_;
    Combat combat_;
    Lives lives_;
    std::map<std::string, Member> members_;
};

}  // namespace Varnis::Game3D::Host
