#include "client/modules/ClubModule.h"
#include "client/modules/FriendModule.h"
#include "client/modules/InviteModule.h"
#include "client/modules/RaceModule.h"
#include "framework/core/collections/ArrayOf.h"
#include "gate/server/Clubs.h"
#include "gate/server/News.h"
#include "tests/client/modules/MatchFixture.h"

using namespace Varnis;
using namespace Kavra::Data::Info;

namespace Kavra::Client {
namespace {

using Gate::Server::Player;
using Modules::InviteModule;

class InviteModuleThreads : public MatchFixture {
protected:
    static Text Id(const KavraClient& client) { return client.CharacterModule->GetRoleId(); }
    static std::string Names(const std::vector<Modules::InvitePlayer>& players) {
        std::string names;
        for (const auto& player : players)
            names += player.Name.Str() + (player.state == PlayerState::Offline ? " (away) " : " ");
        return names;
    }
    void Befriend(const KavraClient& one) {
        ASSERT_EQ(Result(one.FriendModule->AddFriend(Id(ann_))), 200);
        const auto mails = Result(ann_.FriendModule->GetApplyList());
        ASSERT_EQ(Result(ann_.FriendModule->AcceptApply(ArrayOf(mails->AsSpan()))), 200);
    }
    void Score(const KavraClient& client, std::int32_t score) {
        WithPlayer(client,
                   [&](Player& player) { player.Get<Data::Proto::QuenRaceInfo>().segmentScore = score; });
    }

    KavraClient& ann_ = Join("ann");
    KavraClient& bea_ = Join("bea");
    KavraClient& cyd_ = Join("cyd");
    InviteModule& invites_ = *ann_.InviteModule;
};

TEST_F(InviteModuleThreads, CandidatesAreFriendsRacersAndTheClub) {
    Score(bea_, 10);
    Score(cyd_, 30);
    EXPECT_EQ(Names(Result(invites_.GetFriendPlayers())), "");
    Befriend(bea_);
    Befriend(cyd_);
    const auto friends = Result(invites_.GetFriendPlayers());
    ASSERT_EQ(Names(friends), "cyd bea ");
    EXPECT_EQ(friends[0].SegmentScore, 30);
    EXPECT_EQ(friends[0].RoleId, Id(cyd_));

    WithPlayer(ann_, [&](Player& player) {
        const Gate::Server::RaceBegan race{.Maps = {}, .Racers = {Id(ann_), Id(bea_)}};
        player.Lobby().On<Gate::Server::RaceBegan>()(player, race);
    });
    EXPECT_EQ(Names(Result(invites_.GetLastMatchPlayer())), "bea ");

    EXPECT_EQ(Names(Result(invites_.GetClubMembers())), "") << "no club";
    Give(ann_, 2, 1000);
    Result(ann_.ClubModule->CreateClubRequest("Toads", 1, 1, 201, 101, ""));
    EXPECT_EQ(Names(Result(invites_.GetClubMembers())), "") << "nobody else";
    for (const KavraClient* const client : {&bea_, &cyd_})
        Result(client->ClubModule->RequestServerJoinClub(ann_.ClubModule->ClubData->uuid));
    const Text cyd = Id(cyd_);
    clients_[2]->Dispose();
    std::vector<Modules::InvitePlayer> members;
    Until([&] {
        members = Result(invites_.GetClubMembers());
        return Names(members) == "bea cyd (away) ";
    });
    EXPECT_EQ(members[1].RoleId, cyd);
    EXPECT_EQ(members[1].SegmentScore, 30);

    server_.Change([](LobbyServer::Rules& rules) { rules.GameCode = 555; });
    EXPECT_THROW(Result(invites_.GetFriendPlayers()), NullReferenceException);
}

TEST_F(InviteModuleThreads, AnInvitationLeadsIntoTheTeam) {
    EXPECT_EQ(Result(invites_.InviteReq(Id(bea_), "")), 500);
    EXPECT_EQ(ann_.InviteModule->last_CLInviteReq->RoleId, nullptr) << "without a team nothing is sent";
    Choose(ann_, GameMode::RANK);
    ASSERT_TRUE(Result(ann_.GameTeamModule->CreateGameTeam(Race)));
    int heard = 0;
    bea_.Register(EventConstants::OnInvite, EventHandle0([&] { ++heard; }));
    EXPECT_EQ(Result(invites_.InviteReq(Id(ann_), "")), 500);
    EXPECT_EQ(Result(invites_.InviteReq("nobody", "")), 500);
    EXPECT_EQ(Result(invites_.InviteReq(Id(bea_), "")), 200);
    Until([&] { return heard == 1; });
    const CLInviteNty& invitation = *bea_.InviteModule->InviteInfo;
    EXPECT_EQ(invitation.PlayerName, "ann");
    EXPECT_EQ(invitation.GameMode, GameMode::RANK);
    EXPECT_TRUE(Result(bea_.GameTeamModule->JoinGameTeam(invitation.TeamId)));
}

// Somebody could cover the screen of another with invitations.
TEST_F(InviteModuleThreads, OneReachesAPlayerInTwentySeconds) {
    ASSERT_TRUE(Result(ann_.GameTeamModule->CreateGameTeam(Race)));
    ASSERT_TRUE(Result(cyd_.GameTeamModule->CreateGameTeam(Race)));
    const auto invite = [&](const KavraClient& who) {
        return Result(who.InviteModule->InviteReq(Id(bea_), ""));
    };
    EXPECT_EQ(invite(ann_), 200);
    ASSERT_TRUE(Result(ann_.GameTeamModule->CreateGameTeam(Race)));
    EXPECT_EQ(invite(ann_), CLInviteRsp::CODE_JUST_INVITED) << "from another room";
    EXPECT_EQ(invite(cyd_), 200) << "somebody else";
    server_.Advance(TimeSpan::FromSeconds(20));
    EXPECT_EQ(invite(ann_), 200);
    // Who has come, and has left by mistake, can be asked back at once.
    ASSERT_TRUE(Result(bea_.GameTeamModule->JoinGameTeam(ann_.GameTeamModule->GameTeam()->Teamid)));
    ASSERT_TRUE(Result(bea_.GameTeamModule->LeaveGameTeam(Id(bea_))));
    EXPECT_EQ(invite(ann_), 200);
    EXPECT_EQ(invite(ann_), CLInviteRsp::CODE_JUST_INVITED);
}

// The list tells why a player cannot be invited, and the server refuses invitations from an old list.
TEST_F(InviteModuleThreads, OnlyWhoIsFreeAndFitsCanBeInvited) {
    Befriend(bea_);
    ASSERT_TRUE(Result(ann_.GameTeamModule->CreateGameTeam(Race)));
    const Text bea = Id(bea_);
    const auto expect = [&](PlayerState state, const char* when) {
        EXPECT_EQ(Result(invites_.GetFriendPlayers())[0].state, state) << when;
        EXPECT_EQ(Result(invites_.InviteReq(bea, "")), state == PlayerState::Empty ? 200 : 500) << when;
    };
    expect(PlayerState::Empty, "in the lobby");
    ASSERT_TRUE(Result(bea_.GameTeamModule->CreateGameTeam(Race)));
    expect(PlayerState::Team, "in a room");
    ASSERT_TRUE(Result(bea_.GameMatchModule->StartSingleMatch(Race)));
    expect(PlayerState::Team, "waits for a match");
    ASSERT_TRUE(Result(bea_.GameMatchModule->LeaveMatch()));
    BeginRace({&bea_});
    expect(PlayerState::Gameing, "races");
    WithPlayer(bea_, [](Player& player) {
        const Gate::Server::RaceBegan race{.Maps = {}};
        player.Lobby().On<Gate::Server::RaceOver>()(player, {race, 1});
    });
    Wait(20);  // for the first invitation to end
    expect(PlayerState::Empty, "at the results");

    Score(bea_, 100'000);
    EXPECT_EQ(Result(invites_.InviteReq(bea, "")), 500) << "far above the leader";
    Score(bea_, 0);
    BeginRace({&ann_});
    EXPECT_EQ(Result(invites_.InviteReq(bea, "")), 500) << "the team is on its way";
    clients_[1]->Dispose();
    Until([&] { return Result(invites_.GetFriendPlayers())[0].state == PlayerState::Offline; });
    expect(PlayerState::Offline, "gone");
}

// Invites from a team, since without one nothing is sent.
Task<std::int32_t> Invite(KavraClient& client) {
    if (client.GameTeamModule->GameTeam() == nullptr) co_await client.GameTeamModule->CreateGameTeam(1);
    co_return co_await client.InviteModule->InviteReq("a", "");
}

INSTANTIATE_TEST_SUITE_P(
    Invite, EveryCallThreads,
    testing::Values(Calls{
        {"GetClubMembers",
         [](KavraClient& client) {
             client.CharacterModule->RoleInfo->club_uuid = "club";
             return client.InviteModule->GetClubMembers();
         }},
        {"GetFriendPlayers", [](KavraClient& client) { return client.InviteModule->GetFriendPlayers(); }},
        {"GetLastMatchPlayer", [](KavraClient& client) { return client.InviteModule->GetLastMatchPlayer(); }},
        {"InviteReq", Invite},
    }));

}  // namespace
}  // namespace Kavra::Client
