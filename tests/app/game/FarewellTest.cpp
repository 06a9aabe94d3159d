#include "app/game/Farewell.h"
#include "app/ui/OwnOutfit.h"
#include "client/modules/GameTeamModule.h"
#include "gate/server/GameTeams.h"
#include "gate/server/Goods.h"
#include "gate/server/MatchRooms.h"
#include "platform/engine/Leaving.h"
#include "protocol/messages/race/Seasons.schema.h"
#include "tests/app/battle/session/BattleEvening.h"

namespace Quen {
namespace {

using Gate::Server::GameTeams;
using Gate::Server::Player;
using Kavra::Data::Proto::QuenRaceInfo;

// A player closes the game, and somebody looks what the server knows.
class FarewellTest : public BattleEvening {
protected:
    FarewellTest() { AskBeforeClosing(); }

    void WithAnn(const std::function<void(Player& ann)>& action) {
        home.Server().WithPlayers([&](Gate::Server::Players& players) { action(*players.All().front()); });
    }
    void Close() {
        Engine::Leave();
        application.Loop().Run();
    }
    // With 100 points.
    void Race() {
        LookForMatch();
        MakeSmall({kShort});
        PassUntil([] { return State() == EGameplayState::InProgress; });
        WithAnn([](Player& ann) { ann.Get<QuenRaceInfo>().segmentScore = 100; });
    }
    void OpenRoom() {
        for (const char* const button : {"btn_battle", "RestBtn", "GroupBtn"}) Tap(button);
        Until([] { return GameGlobal::Client()->GameTeamModule->GameTeam() != nullptr; });
    }
    // In a room that she has opened. Returns his id.
    Varnis::Text MeetBob() {
        home.GiveRole("bob");
        OpenRoom();
        const auto& own = *GameGlobal::Client()->GameTeamModule;
        Varnis::Text id;
        WithAnn([&](Player& ann) {
            const Player& bob = *ann.Lobby().Players.All().back();
            auto& teams = ann.Lobby().Get<GameTeams>();
            const auto team = teams.Of(ann.Id());
            ASSERT_TRUE(teams.Join(team, bob));
            team->SetPrepare(id = bob.Id(), true);
        });
        PassUntil([&] { return own.GameTeam()->GameTeamMembers->Count() == 2; });
        return id;
    }
    static void PutOn(std::uint32_t piece) {
        Dressing outfit = OwnOutfit::Instance().Get();
        outfit.PutOn(piece);
        OwnOutfit::Instance().PutOn(outfit);
    }

    static constexpr std::uint32_t kYarnBalls = 103002;
};

TEST_F(FarewellTest, WhoLeavesARankedRaceIsTheLastOne) {
    Race();
    Close();
    WithAnn([](Player& ann) { EXPECT_EQ(ann.Get<QuenRaceInfo>().segmentScore, 90); });
}

TEST_F(FarewellTest, NobodyWaitsForWhoLeavesOnTheWayToTheRace) {
    LookForMatch();
    PassUntil([] { return BattleWay::Instance().Phase() == BattlePhase::Entering; });
    Close();
    WithAnn([](Player& ann) {
        const auto& rooms = ann.Lobby().Get<Gate::Server::MatchRooms>();
        EXPECT_FALSE(rooms.IsWaiting(ann.Id()) || rooms.IsRacing(ann.Id()));
    });
}

TEST_F(FarewellTest, NobodyWaitsForWhoLeavesTheQueue) {
    const auto asked = GameGlobal::Client()->GameMatchModule->StartSingleMatch(1);
    PassUntil([&] { return asked.IsCompleted(); });
    Close();
    WithAnn(
        [](Player& ann) { EXPECT_FALSE(ann.Lobby().Get<Gate::Server::MatchRooms>().IsWaiting(ann.Id())); });
}

TEST_F(FarewellTest, FriendsGoOnToTheRace) {
    const Varnis::Text bob = MeetBob();
    const auto asked = GameGlobal::Client()->GameTeamModule->StartGameTeamMatch();
    PassUntil([] { return BattleWay::Instance().Phase() == BattlePhase::Entering; });
    Close();
    WithAnn([&](Player& ann) {
        const auto& rooms = ann.Lobby().Get<Gate::Server::MatchRooms>();
        EXPECT_TRUE(rooms.IsWaiting(bob) || rooms.IsRacing(bob));
    });
}

// Otherwise nobody could start from there, until she has been away for a minute.
TEST_F(FarewellTest, SheLeavesTheRoomToHerFriends) {
    const Varnis::Text bob = MeetBob();
    Close();
    EXPECT_FALSE(ShowsTip("You were sent out of the room."));
    WithAnn([&](Player& ann) {
        const auto& teams = ann.Lobby().Get<GameTeams>();
        EXPECT_EQ(teams.Of(ann.Id()), nullptr);
        EXPECT_EQ(teams.Of(bob)->GetLeader()->Role->uuid, bob);
    });
}

TEST_F(FarewellTest, AFriendWhoIsOnTheWayFindsNoRoomWithoutHer) {
    OpenRoom();
    const Varnis::Text room = GameGlobal::Client()->GameTeamModule->GameTeam()->Teamid;
    Close();
    WithAnn([&](Player& ann) { EXPECT_EQ(ann.Lobby().Get<GameTeams>().Find(room), nullptr); });
}

TEST_F(FarewellTest, WhoseLobbyEndsWithTheGameIsExcused) {
    Race();
    LeaveGame(true);
    application.Loop().Run();
    WithAnn([](Player& ann) { EXPECT_EQ(ann.Get<QuenRaceInfo>().segmentScore, 100); });
}

TEST_F(FarewellTest, WhatSheTriesOnIsWornNextTime) {
    WithAnn([](Player& ann) {
        Gate::Server::Bags::Give(ann, {kYarnBalls, 1}, Gate::Server::Bags::ItemSourceEnum::GM);
    });
    PutOn(kYarnBalls);
    Close();
    WithAnn([](Player& ann) { EXPECT_EQ(ann.Role->Avatar->avatar->Get(AvatarPart::Ear), kYarnBalls); });
}

TEST_F(FarewellTest, AServerThatAnswersLateHearsAll) {
    OpenRoom();
    PutOn(kYarnBalls);
    home.Server().Change([](auto& rules) { rules.Faults.AnswerDelayMS = 700; });
    Close();
    WithAnn([](Player& ann) { EXPECT_EQ(ann.Lobby().Get<GameTeams>().Of(ann.Id()), nullptr); });
}

TEST_F(FarewellTest, ASilentServerHoldsNobodyBack) {
    home.Server().Change([](auto& rules) { rules.Faults.NoAnswers = true; });
    PutOn(kYarnBalls);
    const auto begun = std::chrono::steady_clock::now();
    Close();
    EXPECT_LT(std::chrono::steady_clock::now() - begun, std::chrono::seconds(5));
}

}  // namespace
}  // namespace Quen
