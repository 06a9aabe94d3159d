#include "client/modules/RaceModule.h"
#include "protocol/messages/team/GameTeams.schema.h"
#include "simulation/obstacles/RulesDefinition.h"
#include "tests/app/battle/session/BattleEvening.h"

namespace Quen {
namespace {

// Looks on, and computes the match with everybody else.
class Onlooker {
public:
    explicit Onlooker(Varnis::Rooms::LocalRooms& rooms, const std::string& room) : client_(rooms) {
        client_.Connect({.ApplicationId = "1", .Server = "here"}, "bob",
                        [this, room] { client_.JoinRoom(room, true); });
    }
    void Update(std::chrono::nanoseconds elapsed) {
        if (client_.IsConnected()) client_.Service();
        if (client_.CurrentRoom() != nullptr && runs_.Default() == nullptr)
            runs_.Start("bob", {.RuntimeConfig = std::make_shared<Simulation::RuntimeConfig>(),
                                .GameMode = Lockstep::RunMode::Spectating,
                                .NetworkClient = client_.Match()});
        runs_.Update(elapsed);
    }
    bool HasMatch() const { return runs_.Default() != nullptr && runs_.Default()->Game() != nullptr; }

private:
    Varnis::Rooms::RoomClient client_;
    const Simulation::RulesDefinition definition_{"."};
    const Lockstep::LogSink log_ = [](Lockstep::LogLevel, std::string_view) {};
    Lockstep::Runners runs_{definition_, Fight::BattleRuns::Instance().Assets(), log_};
};

class MatchManagerTest : public BattleEvening {
protected:
    bool IsRacing(int round) const {
        return GameManager::Instance().CurGroundCount == round && State() == EGameplayState::InProgress;
    }
};

TEST_F(MatchManagerTest, ThreeRoundsLeadToTheChampion) {
    LookForMatch();
    for (int round = 0; round < 3; ++round) {
        SCOPED_TRACE(round);
        PassUntil([&] { return IsRacing(round); });
        EXPECT_TRUE(Fight::FightBase::FightCtrl());
        EXPECT_EQ(exits, 0);
    }
    PassUntil([&] { return exits == 1; });
    EXPECT_TRUE(IsOnTop(UITag::GameChampion));
    EXPECT_TRUE(GameManager::Instance().ChampionRuntimePlayer);
    // She stood still. In some rounds that is enough to pass.
    const auto& report = *GameGlobal::RaceModule()->last_CLSubmitGameEndDataReq->raceItem;
    EXPECT_LE(report.isWin, match.isSuccess);
    EXPECT_LE(report.isChampion, report.isWin);
}

TEST_F(MatchManagerTest, ForgetsTheResultsOfTheMatchBefore) {
    GameManager::Instance().ChampionRuntimePlayer = Varnis::MakeRef<Kavra::Data::Info::GameMember>();
    Data().CurrentRoundData.SeasonRaceItem = Varnis::MakeRef<Kavra::Data::Proto::SeasonRaceItem>();
    LookForMatch();
    PassUntil([&] { return match.ClientState == Client_State::InGame; });
    EXPECT_FALSE(GameManager::Instance().ChampionRuntimePlayer);
    EXPECT_FALSE(Data().CurrentRoundData.SeasonRaceItem);
}

TEST_F(MatchManagerTest, NobodyWaitsForeverForSomebodyWhoDoesNotCome) {
    LookForMatch();
    PassUntil([&] { return Data().GameMatchRoom->GameMembers->Count() == 32; });
    (*Data().GameMatchRoom->GameMembers)[5]->IsAI = false;
    PassUntil([&] { return match.Client && match.Client->CurrentRoom(); });
    const double began = application.Loop().GameSeconds();
    PassUntil([&] { return match.ClientState == Client_State::InGame; });
    EXPECT_NEAR(application.Loop().GameSeconds() - began, 10, 0.5);
    PassUntil([&] { return IsRacing(0); });
}

TEST_F(MatchManagerTest, WhoIsLostComesBackIntoTheRound) {
    LookForMatch();
    PassUntil([&] { return match.ClientState == Client_State::InGame; });
    Onlooker bob(rooms, Data().GameMatchRoom->RoomId.Str());
    const auto pass = [&](auto condition) {
        Varnis::StepUntil(condition, [&] {
            Pass();
            bob.Update(kStep);
        });
    };
    pass([&] { return IsRacing(1) && bob.HasMatch(); });
    const auto seed = match.RuntimeConfig().Seed;
    match.Client->Disconnect();
    pass([&] { return exits == 1 && !Fight::FightBase::FightCtrl(); });
    pass([&] { return IsRacing(1) && Fight::FightBase::FightCtrl(); });
    EXPECT_EQ(match.RuntimeConfig().Seed, seed);
    EXPECT_FALSE(match.IsReconnect());
    pass([&] { return IsRacing(2); });
}

}  // namespace
}  // namespace Quen
