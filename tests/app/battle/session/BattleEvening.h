#pragma once

#include "app/battle/runtime/BattleRuns.h"
#include "app/battle/runtime/FightBase.h"
#include "app/battle/session/GameManager.h"
#include "app/battle/session/MatchManager.h"
#include "app/battle/view/FightController.h"
#include "app/game/JudgedRooms.h"
#include "client/modules/EventConstants.h"
#include "client/modules/GameDataModule.h"
#include "client/modules/GameMatchModule.h"
#include "framework/core/collections/ArrayOf.h"
#include "framework/rooms/server/LocalRooms.h"
#include "protocol/messages/team/GameTeams.schema.h"
#include "tests/app/game/Evening.h"

namespace Quen {

using Kavra::Client::EventConstants;
using Kavra::Data::Info::GameMode;
using Simulation::EGameplayState;

// A base class, so that the rooms outlive the client.
struct BattleRooms {
    Gate::Server::LobbyServer* lobby = nullptr;
    Varnis::Rooms::LocalRooms rooms{JudgedRooms([this]() -> auto& { return *lobby; })};
};

// The whole client with a player who plays battles. The rooms are inside this process. Time passes in steps,
// for the client, the rooms and the lobby alike.
class BattleEvening : protected BattleRooms, public Evening, public Varnis::ListenerOwner {
protected:
    // With an empty name, nobody logs in yet. `kept` is the folder of a former evening, whose players still
    // exist.
    explicit BattleEvening(const std::string& name = "ann", const std::filesystem::path& kept = {})
        : Evening({}, !kept.empty(), kept) {
        lobby = &home.Server();
        match.Room.Network = &rooms;
        events_.Register<&BattleEvening::OnExit>(EventConstants::OnExitBattle, this);
        events_.Register<&BattleEvening::OnCalled>(EventConstants::OnGameMatchRoomCreateDetsimRoom, this);
        events_.Register<&BattleEvening::OnRoom>(EventConstants::OnGameMatchRoomUpdate, this);
        if (!name.empty()) LogIn(name);
    }

    // Each step stands for several frames of a real client. Files load in real time, and each step waits for
    // them, so that a player on a busy machine does not miss the race.
    static constexpr std::chrono::milliseconds kStep{250};
    void Pass(std::chrono::milliseconds step = kStep) {
        rooms.Advance(step);
        home.Server().Advance(Varnis::TimeSpan::FromMilliseconds(step.count()));
        application.Loop().Step(step);
        while (application.Bundles().IsLoading()) application.Loop().Step(std::chrono::microseconds(1));
    }
    template <class Condition>
    void PassUntil(Condition condition) {
        Varnis::StepUntil(condition, [&] { Pass(); });
    }

    static Kavra::Client::Modules::GameDataModule& Data() { return *GameGlobal::Client()->GameDataModule; }
    // Goes through the queue into a room of bots. From there, the hub leads into the battle.
    void LookForMatch(GameMode mode = GameMode::RANK, std::int32_t team = 1) {
        Data().GameMode = mode;
        const auto asked = GameGlobal::Client()->GameMatchModule->StartSingleMatch(team);
        PassUntil([&] { return asked.IsCompleted(); });
        ASSERT_TRUE(asked.GetResult());
        // The search takes longer for better players.
        isCalled_ = false;
        PassUntil([&] {
            if (!isCalled_) home.Server().Advance(Varnis::TimeSpan::FromSeconds(1));
            return isCalled_;
        });
    }

    // Gives the match these courses, and the same clothes to everybody, so that little has to be loaded. Call
    // it before the match begins.
    void MakeSmall(const std::vector<std::int32_t>& maps) {
        small_ = {Data().GameMatchRoom->RoomId, maps};
        OnRoom();
    }
    static constexpr std::int32_t kShort = 1004;

    static EGameplayState State() { return Fight::FightBase::FightState(); }

    int exits = 0;
    MatchManager& match = MatchManager::Instance();

private:
    void OnExit() { ++exits; }
    void OnCalled() { isCalled_ = true; }
    // Changes the room again whenever the server sends it anew, as after a lost connection.
    void OnRoom() {
        const auto& room = Data().GameMatchRoom;
        if (small_.Maps.empty() || !room || room->RoomId != small_.Room) return;
        room->FixedMap = Varnis::ArrayOf(small_.Maps);
        room->RandomSeed = 7;
        const auto own = (*room->GameMembers)[0]->Role->Avatar;
        for (const auto& member : *room->GameMembers) member->Role->Avatar = own;
    }

    bool isCalled_ = false;
    struct {
        Varnis::Text Room;
        std::vector<std::int32_t> Maps;
    } small_;
    ClientFollower events_;
};

}  // namespace Quen
