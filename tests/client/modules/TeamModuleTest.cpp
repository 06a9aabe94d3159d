#include "client/modules/TeamModule.h"
#include "tests/client/modules/MatchFixture.h"

using namespace Varnis;
using namespace Kavra::Data::Info;

namespace Kavra::Client {
namespace {

using Modules::TeamModule;

class TeamModuleThreads : public MatchFixture {
protected:
    Team_Code Joins(KavraClient& client, const Text& id, std::int32_t places = 2) {
        const auto reply = Result(client.TeamModule->C2S_JoinTeam(id, TeamType::Curling, places));
        return reply.IsSuccess() ? reply->code : Team_Code::Fail;
    }
    // Of a player who is in a team already, and hears which one when he wants to join another.
    Text TeamOf(KavraClient& client) {
        return Result(client.TeamModule->C2S_JoinTeam(nullptr, TeamType::Curling, 2))->team->id;
    }

    KavraClient& ann_ = Join("ann");
    KavraClient& bea_ = Join("bea");
    KavraClient& cyd_ = Join("cyd");
    TeamModule& team_ = *ann_.TeamModule;
};

TEST_F(TeamModuleThreads, ATrainingRoomGathersATeam) {
    EXPECT_EQ(Result(team_.C2S_CreateTeam(TeamType::Curling, 1)), Team_Code::Fail);
    EXPECT_EQ(team_.last_ClientCreateTeamResponse, nullptr) << "nobody was asked";
    EXPECT_EQ(Result(team_.C2S_CreateTeam(TeamType::Curling, 9)), Team_Code::Fail);
    EXPECT_EQ(Result(team_.C2S_CreateTeam(TeamType::Curling, 2)), Team_Code::Join_Success);
    const Text id = team_.last_ClientCreateTeamResponse->team->id;
    EXPECT_EQ(Result(team_.C2S_CreateTeam(TeamType::Curling, 2)), Team_Code::In_Team);
    EXPECT_EQ(Joins(bea_, "nothing"), Team_Code::Not_Found);
    EXPECT_EQ(Joins(bea_, nullptr), Team_Code::Join_Success) << "any team";
    EXPECT_EQ(TeamOf(bea_), id);
    EXPECT_EQ(Joins(cyd_, id), Team_Code::Max);
    EXPECT_EQ(Joins(cyd_, ""), Team_Code::Join_Success) << "a new one";
    EXPECT_EQ(Result(cyd_.TeamModule->C2S_SearchTeam(id))->team->Members->Length(), 2);

    Heard<EventConstants::OnTeamUpdate> bea(bea_);
    const Text beasId = bea_.CharacterModule->GetRoleId();
    EXPECT_EQ(Result(bea_.TeamModule->C2S_KickTeamMember(ann_.CharacterModule->GetRoleId())), 500);
    EXPECT_EQ(Result(team_.C2S_KickTeamMember(beasId)), 200);
    EXPECT_EQ(Result(team_.C2S_KickTeamMember(beasId)), 500);
    Until([&] { return bea.Events.size() == 1; });
    EXPECT_EQ(Result(team_.C2S_LeaveRoom()), 200);
    EXPECT_EQ(Result(team_.C2S_LeaveRoom()), 500);
    EXPECT_EQ(Joins(bea_, id), Team_Code::Not_Found);
}

TEST_F(TeamModuleThreads, ATeamEntersAMatchOnceAllAreReady) {
    ASSERT_EQ(Joins(ann_, nullptr), Team_Code::Join_Success);
    const Text id = TeamOf(ann_);
    EXPECT_EQ(Result(team_.C2S_Prepare(true)), 200);
    EXPECT_FALSE(Result(team_.C2S_EnterMatch())) << "alone";
    ASSERT_EQ(Joins(bea_, id), Team_Code::Join_Success);
    EXPECT_FALSE(Result(team_.C2S_EnterMatch())) << "she is not ready";
    EXPECT_EQ(Result(bea_.TeamModule->C2S_Prepare(true)), 200);
    Heard<EventConstants::OnEnterMatch> ann(ann_);
    EXPECT_TRUE(Result(bea_.TeamModule->C2S_EnterMatch()));
    Until([&] { return MembersOf(ann_) == 2; });
    EXPECT_EQ(ann.Events.size(), 1u);
    Wait(2);
    Until([&] { return MembersOf(ann_) == 8; });
    for (const Ref<GameMember>& member : *RoomOf(ann_)->GameMembers)
        if (!member->IsAI) EXPECT_EQ(member->DetsimFightTeamId, 1) << "one team is one side";
    EXPECT_EQ(Result(team_.C2S_LeaveRoom()), 200);
    Until([&] { return RoomOf(bea_) == nullptr; });
}

// Once all are ready, a member could otherwise start again and again.
TEST_F(TeamModuleThreads, NobodyIsTakenOutOfHisRaceByOthers) {
    ASSERT_EQ(Joins(ann_, nullptr), Team_Code::Join_Success);
    ASSERT_EQ(Joins(bea_, TeamOf(ann_)), Team_Code::Join_Success);
    for (KavraClient* const client : {&ann_, &bea_})
        ASSERT_EQ(Result(client->TeamModule->C2S_Prepare(true)), 200);
    ASSERT_TRUE(Result(team_.C2S_EnterMatch()));
    Until([&] { return MembersOf(ann_) == 2; });
    const Text room = RoomOf(ann_)->RoomId;
    EXPECT_TRUE(Result(bea_.TeamModule->C2S_EnterMatch())) << "they keep their places";
    EXPECT_EQ(RoomOf(bea_)->RoomId, room);
    Wait(2);
    Until([&] { return MembersOf(ann_) == 8; });
    ASSERT_TRUE(Result(ann_.GameMatchModule->CreateDetsimRoomSuccess()));
    EXPECT_FALSE(Result(bea_.TeamModule->C2S_EnterMatch()));
    EXPECT_TRUE(Result(ann_.GameDataModule->SetGameMatchRoomState())) << "she is still in it";
}

template <auto Operation, class... Args>
auto Ask(Args... args) {
    return [=](KavraClient& client) { return (client.TeamModule.Get()->*Operation)(args...); };
}

INSTANTIATE_TEST_SUITE_P(Team, EveryCallThreads,
                         testing::Values(Calls{
                             {"Create", Ask<&TeamModule::C2S_CreateTeam>(TeamType::Curling, 2)},
                             {"Join", Ask<&TeamModule::C2S_JoinTeam>("1", TeamType::Curling, 2)},
                             {"Search", Ask<&TeamModule::C2S_SearchTeam>("1")},
                             {"Prepare", Ask<&TeamModule::C2S_Prepare>(true)},
                             {"EnterMatch", Ask<&TeamModule::C2S_EnterMatch>()},
                             {"Kick", Ask<&TeamModule::C2S_KickTeamMember>("1")},
                             {"Leave", Ask<&TeamModule::C2S_LeaveRoom>()},
                         }));

}  // namespace
}  // namespace Kavra::Client
