#include <chrono>

#include "client/modules/InviteModule.h"
#include "client/modules/MatchModule.h"
#include "gate/server/Clubs.h"
#include "gate/server/Flags.h"
#include "gate/server/Matches.h"
#include "gate/server/News.h"
#include "protocol/messages/role/Roles.schema.h"
#include "tests/client/modules/MatchFixture.h"

using namespace Varnis;
using namespace Kavra::Data::Info;

namespace Kavra::Client {
namespace {

using Gate::Server::Player;

class GameTeamModuleThreads : public MatchFixture {
protected:
    static Modules::GameTeamModule& TeamOf(KavraClient& client) { return *client.GameTeamModule; }
    static Text IdOf(KavraClient& client) { return client.CharacterModule->GetRoleId(); }
    static int Size(KavraClient& client) {
        return TeamOf(client).GameTeam() == nullptr ? 0 : TeamOf(client).GameTeam()->GameTeamMembers->Count();
    }
    PlayerState StateOf(KavraClient& client) {
        PlayerState state{};
        WithPlayer(client, [&](Player& player) { state = Gate::Server::Matches::StateOf(player); });
        return state;
    }

    KavraClient& ann_ = Join("ann");
    KavraClient& bea_ = Join("bea");
};

// Otherwise a few strangers would soon have tried them all.
TEST_F(GameTeamModuleThreads, WhoTriesManyNumbersHasToWait) {
    const auto began = std::chrono::steady_clock::now();
    for (int i = 0; i < 105; ++i) EXPECT_EQ(Result(TeamOf(bea_).SearchGameTeam("nothing")), nullptr);
    EXPECT_GT(std::chrono::steady_clock::now() - began, std::chrono::milliseconds(500));
}

TEST_F(GameTeamModuleThreads, MembersComeGetReadyAndGo) {
    KavraClient& cyd = Join("cyd");
    ASSERT_TRUE(Result(TeamOf(ann_).CreateGameTeam(Race)));
    const Text id = TeamOf(ann_).GameTeam()->Teamid;
    EXPECT_EQ(Result(TeamOf(bea_).SearchGameTeam("nothing")), nullptr);
    EXPECT_EQ(Result(TeamOf(bea_).SearchGameTeam(id))->GameTeamTemplateId, Race);
    EXPECT_FALSE(Result(TeamOf(bea_).JoinGameTeam("nothing")));
    ASSERT_TRUE(Result(TeamOf(bea_).JoinGameTeam(id)));
    ASSERT_TRUE(Result(TeamOf(cyd).JoinGameTeam(id)));
    EXPECT_TRUE(Result(TeamOf(cyd).JoinGameTeam(id))) << "again";
    Until([&] { return Size(ann_) == 3 && Size(bea_) == 3; });
    EXPECT_EQ(StateOf(ann_), PlayerState::Team);

    EXPECT_FALSE(Result(TeamOf(ann_).StartGameTeamMatch())) << "not all are ready";
    EXPECT_TRUE(Result(TeamOf(bea_).GameTeamPrepare(false)));
    EXPECT_TRUE(Result(TeamOf(cyd).GameTeamPrepare(false)));
    EXPECT_FALSE(Result(TeamOf(ann_).GameTeamPrepare(true))) << "the leader is always ready";
    EXPECT_FALSE(Result(TeamOf(bea_).StartGameTeamMatch())) << "she does not lead";
    EXPECT_FALSE(Result(TeamOf(bea_).LeaveGameTeam(IdOf(cyd)))) << "she does not lead";

    EXPECT_TRUE(Result(TeamOf(ann_).LeaveGameTeam(IdOf(cyd))));
    Until([&] { return Size(cyd) == 0 && Size(bea_) == 2; });
    EXPECT_TRUE(Result(TeamOf(ann_).LeaveGameTeam(IdOf(ann_))));
    EXPECT_EQ(TeamOf(ann_).GameTeam(), nullptr);
    Until([&] { return Size(bea_) == 1; });
    EXPECT_EQ(TeamOf(bea_).GameTeam()->GetLeader()->Role->name, "bea");
    EXPECT_EQ(StateOf(ann_), PlayerState::Empty);
}

// The client of the one who leaves has not found the way to the others.
TEST_F(GameTeamModuleThreads, WhoLeavesBeforeTheBattleIsThereCanStartAtOnce) {
    ASSERT_TRUE(Result(TeamOf(ann_).CreateGameTeam(Race)));
    ASSERT_TRUE(Result(TeamOf(bea_).JoinGameTeam(TeamOf(ann_).GameTeam()->Teamid)));
    ASSERT_TRUE(Result(TeamOf(bea_).GameTeamPrepare(false)));
    ASSERT_TRUE(Result(TeamOf(ann_).StartGameTeamMatch()));
    Wait(10);
    Until([&] { return MembersOf(ann_) == 32 && MembersOf(bea_) == 32; });
    const Text left = RoomOf(ann_)->RoomId;
    EXPECT_EQ(Result(ann_.MatchModule->C2S_ClientLeaveRoomRequest()), 200);
    Until([&] { return RoomOf(ann_) == nullptr && RoomOf(bea_) == nullptr; });
    ASSERT_TRUE(Result(TeamOf(ann_).StartGameTeamMatch()));
    Until([&] { return MembersOf(ann_) == 2 && MembersOf(bea_) == 2; });
    EXPECT_NE(RoomOf(ann_)->RoomId, left);
}

TEST_F(GameTeamModuleThreads, OthersInATeamOrAMatchAreAsTheyShow) {
    WithPlayer(bea_, [](Player& player) { player.Role->exp = 500; });
    ASSERT_TRUE(Result(TeamOf(ann_).CreateGameTeam(Race)));
    ASSERT_TRUE(Result(TeamOf(bea_).JoinGameTeam(TeamOf(ann_).GameTeam()->Teamid)));
    Until([&] { return Size(ann_) == 2; });
    const auto expectFigure = [](const GameMember& member) {
        const QuenRoleInfo& role = *member.Role;
        EXPECT_EQ(role.name, "bea");
        EXPECT_GT(role.Avatar->avatar->Count(), 0);
        EXPECT_EQ(role.exp, 0);
        EXPECT_TRUE(role.account_uuid.IsNullOrEmpty());
        EXPECT_EQ(role.Avatar->OutfitSaving, nullptr);
    };
    expectFigure(*TeamOf(ann_).GameTeam()->GameTeamMembers->Get(1));
    expectFigure(
        *Result(TeamOf(ann_).SearchGameTeam(TeamOf(ann_).GameTeam()->Teamid))->GameTeamMembers->Get(1));
    ASSERT_TRUE(Result(TeamOf(bea_).GameTeamPrepare(false)));
    ASSERT_TRUE(Result(TeamOf(ann_).StartGameTeamMatch()));
    Until([&] { return RoomOf(ann_) != nullptr; });
    for (const Ref<GameMember>& member : *RoomOf(ann_)->GameMembers)
        if (member->Role->uuid == IdOf(bea_)) expectFigure(*member);
}

// The player's client would close the window of the new team if it heard that she has left the old one.
TEST_F(GameTeamModuleThreads, WhoOpensAnotherTeamIsNeverWithoutOne) {
    ASSERT_TRUE(Result(TeamOf(ann_).CreateGameTeam(Race)));
    ASSERT_TRUE(Result(TeamOf(bea_).JoinGameTeam(TeamOf(ann_).GameTeam()->Teamid)));
    Heard<EventConstants::OnGameTeamUpdate> heard(bea_);
    ASSERT_TRUE(Result(TeamOf(bea_).CreateGameTeam(Race)));
    EXPECT_EQ(heard.Events.size(), 1u);
    EXPECT_EQ(Size(bea_), 1);
    Until([&] { return Size(ann_) == 1; });
}

TEST_F(GameTeamModuleThreads, ATeamPlaysWhatItIsFor) {
    const auto canOpen = [&](std::int32_t teamTemplate, GameMode mode) {
        Choose(ann_, mode);
        return Result(TeamOf(ann_).CreateGameTeam(teamTemplate));
    };
    EXPECT_TRUE(canOpen(Race, GameMode::RANK));
    EXPECT_FALSE(canOpen(Race, GameMode::CURLING));
    EXPECT_FALSE(canOpen(Race, GameMode::PrixTimingGame));
    EXPECT_TRUE(canOpen(Curling, GameMode::CURLING));
    EXPECT_TRUE(canOpen(1001, GameMode::PrixTimingGame));
    EXPECT_FALSE(canOpen(1001, GameMode::REST)) << "a cup";
    EXPECT_FALSE(canOpen(99, GameMode::REST));
    EXPECT_FALSE(canOpen(3, GameMode::CLUB)) << "she has no club";
    const auto found = [](Player& player) { Gate::Server::Clubs::Found(player, MakeRef<ClubData>()); };
    const auto joinAnn = [&](Player& player) {
        Gate::Server::Clubs::Join(player, *Gate::Server::Clubs::All(player.Lobby())[0]);
    };
    WithPlayer(ann_, found);
    EXPECT_TRUE(canOpen(3, GameMode::CLUB));
    EXPECT_TRUE(TeamOf(ann_).IsClubGameTeam());
    EXPECT_FALSE(Result(TeamOf(ann_).StartGameTeamMatch())) << "clubs race in pairs";
    const Text id = TeamOf(ann_).GameTeam()->Teamid;
    EXPECT_FALSE(Result(TeamOf(bea_).JoinGameTeam(id)));
    WithPlayer(bea_, joinAnn);
    EXPECT_TRUE(Result(TeamOf(bea_).JoinGameTeam(id)));
    EXPECT_TRUE(Result(TeamOf(bea_).GameTeamPrepare(false)));
    EXPECT_TRUE(Result(TeamOf(ann_).StartGameTeamMatch()));
}

TEST_F(GameTeamModuleThreads, WhoLeavesHisClubLeavesItsRoom) {
    using namespace Gate::Server;
    KavraClient* const all[] = {&ann_, &bea_, &Join("cyd")};
    for (KavraClient* const client : all) {
        Choose(*client, GameMode::CLUB);
        WithPlayer(*client, [](Player& player) {
            const auto clubs = Clubs::All(player.Lobby());
            clubs.empty() ? Clubs::Found(player, MakeRef<ClubData>()) : Clubs::Join(player, *clubs[0]);
        });
    }
    KavraClient& cyd = *all[2];
    ASSERT_TRUE(Result(TeamOf(ann_).CreateGameTeam(3)));
    const Text id = TeamOf(ann_).GameTeam()->Teamid;
    ASSERT_TRUE(Result(TeamOf(bea_).JoinGameTeam(id)));
    // A room that has nothing to do with the club.
    Choose(cyd, GameMode::REST);
    ASSERT_TRUE(Result(TeamOf(cyd).CreateGameTeam(Race)));
    WithPlayer(bea_, Clubs::Leave);
    WithPlayer(cyd, Clubs::Leave);
    Until([&] { return Size(bea_) == 0 && Size(ann_) == 1; });
    EXPECT_EQ(Size(cyd), 1);

    // There is a place for another member, and they can start. Then the leader goes.
    WithPlayer(cyd, [](Player& player) { Clubs::Join(player, *Clubs::All(player.Lobby())[0]); });
    ASSERT_TRUE(Result(TeamOf(cyd).JoinGameTeam(id)));
    ASSERT_TRUE(Result(TeamOf(cyd).GameTeamPrepare(false)));
    EXPECT_TRUE(Result(TeamOf(ann_).StartGameTeamMatch()));
    WithPlayer(ann_, Clubs::Leave);
    Until([&] { return Size(ann_) == 0 && Size(cyd) == 1; });
    EXPECT_EQ(TeamOf(cyd).GameTeam()->GetLeader()->Role->name, "cyd");
    EXPECT_EQ(TeamOf(cyd).GameTeam()->GameTeamState, GameTeamState::FREE);
}

// Otherwise he could keep the others from ever starting.
TEST_F(GameTeamModuleThreads, WhoWasSentAwayTwiceStaysOutUntilTheLeaderInvitesHim) {
    KavraClient& cyd = Join("cyd");
    ASSERT_TRUE(Result(TeamOf(ann_).CreateGameTeam(Race)));
    const Text id = TeamOf(ann_).GameTeam()->Teamid;
    ASSERT_TRUE(Result(TeamOf(cyd).JoinGameTeam(id)));
    const auto comes = [&] { return Result(TeamOf(bea_).JoinGameTeam(id)); };
    const auto isInvitedBy = [&](const KavraClient& who) {
        return Result(who.InviteModule->InviteReq(IdOf(bea_), "")) == 200;
    };
    for (int i = 0; i < 2; ++i) {
        ASSERT_TRUE(comes());
        ASSERT_TRUE(Result(TeamOf(bea_).LeaveGameTeam(IdOf(bea_)))) << "which does not count";
        ASSERT_TRUE(comes());
        ASSERT_TRUE(Result(TeamOf(ann_).LeaveGameTeam(IdOf(bea_))));
    }
    EXPECT_FALSE(comes());
    EXPECT_TRUE(isInvitedBy(cyd));
    EXPECT_FALSE(comes());
    EXPECT_TRUE(isInvitedBy(ann_));
    EXPECT_TRUE(comes());
}

TEST_F(GameTeamModuleThreads, ATeamWaitsForItsMatchTogether) {
    ASSERT_TRUE(Result(TeamOf(ann_).CreateGameTeam(Race)));
    const Text id = TeamOf(ann_).GameTeam()->Teamid;
    ASSERT_TRUE(Result(TeamOf(bea_).JoinGameTeam(id)));
    ASSERT_TRUE(Result(TeamOf(bea_).GameTeamPrepare(false)));
    Heard<EventConstants::OnGameTeamStartMatch> heard(bea_);

    bool isClosed = true;
    WithPlayer(ann_, [&](Player& player) {
        player.Lobby().On<Gate::Server::MatchWanted>().Add(
            [&](Player&, const Gate::Server::MatchWanted& wanted) {
                if (isClosed) wanted.Refusal = 500;
            });
    });
    EXPECT_FALSE(Result(TeamOf(ann_).StartGameTeamMatch()));
    isClosed = false;
    EXPECT_TRUE(Result(TeamOf(ann_).StartGameTeamMatch()));
    EXPECT_EQ(TeamOf(ann_).GameTeam()->GameTeamState, GameTeamState::MATCH);
    Until([&] { return MembersOf(bea_) == 2; });
    EXPECT_EQ(heard.Events.size(), 1u);
    EXPECT_TRUE(Result(TeamOf(bea_).GameTeamPrepare(true))) << "as her client does now";
    EXPECT_TRUE(Result(ann_.GameMatchModule->StartMultipleMatch())) << "the second half of the same start";
    EXPECT_FALSE(Result(TeamOf(Join("cyd")).JoinGameTeam(id)));

    EXPECT_TRUE(Result(bea_.GameMatchModule->LeaveMatch()));
    Until([&] { return RoomOf(ann_) == nullptr && RoomOf(bea_) == nullptr; });
    Until([&] { return TeamOf(ann_).GameTeam()->GameTeamState == GameTeamState::FREE; });
    EXPECT_FALSE(Result(bea_.GameMatchModule->LeaveMatch()));
}

TEST_F(GameTeamModuleThreads, TheLeaderHearsWhoHasNoTriesLeft) {
    Choose(ann_, GameMode::CURLING);
    ASSERT_TRUE(Result(TeamOf(ann_).CreateGameTeam(Curling)));
    ASSERT_TRUE(Result(TeamOf(bea_).JoinGameTeam(TeamOf(ann_).GameTeam()->Teamid)));
    ASSERT_TRUE(Result(TeamOf(bea_).GameTeamPrepare(false)));
    std::string reason;
    const Varnis::Subscription answers = ann_.GameSession().OnRequestEnd.Subscribe(
        [&](const std::string&, const auto*, const Ref<Object>& answer, const Value&) {
            reason = answer.Cast<Varnis::Protocol::Response>()->s2c_msg.Str();
        });
    for (const auto& [client, expected] : {std::pair(&bea_, "bea has no tries left today."),
                                           std::pair(&ann_, "No tries left today. Come back tomorrow!")}) {
        WithPlayer(*client, [](Player& player) { Gate::Server::Flags::Set(player, "dTrainings", 3); });
        EXPECT_FALSE(Result(TeamOf(ann_).StartGameTeamMatch()));
        EXPECT_EQ(reason, expected);
    }
}

TEST_F(GameTeamModuleThreads, TheNextMatchWaitsForAllToEndTheirRace) {
    ASSERT_TRUE(Result(TeamOf(ann_).CreateGameTeam(Race)));
    ASSERT_TRUE(Result(TeamOf(bea_).JoinGameTeam(TeamOf(ann_).GameTeam()->Teamid)));
    ASSERT_TRUE(Result(TeamOf(bea_).GameTeamPrepare(false)));
    ASSERT_TRUE(Result(TeamOf(ann_).StartGameTeamMatch()));
    Wait(10);
    Until([&] { return MembersOf(ann_) == 32; });
    ASSERT_TRUE(Result(ann_.GameMatchModule->CreateDetsimRoomSuccess()));
    EXPECT_FALSE(Result(TeamOf(ann_).StartGameTeamMatch()));
    EXPECT_EQ(StateOf(bea_), PlayerState::Gameing);
    const Text id = TeamOf(ann_).GameTeam()->Teamid;
    EXPECT_EQ(Result(TeamOf(Join("cyd")).SearchGameTeam(id))->GameTeamState, GameTeamState::MATCH)
        << "nobody can join during a race";
    EXPECT_EQ(Result(TeamOf(bea_).SearchGameTeam(id))->GameTeamState, GameTeamState::FREE);
    ASSERT_TRUE(Result(TeamOf(bea_).GameTeamPrepare(false)));
    EXPECT_TRUE(Result(TeamOf(ann_).StartGameTeamMatch()));
}

TEST_F(GameTeamModuleThreads, WhoLosesTheConnectionKeepsHisPlaceForAMinute) {
    ASSERT_TRUE(Result(TeamOf(ann_).CreateGameTeam(Race)));
    ASSERT_TRUE(Result(TeamOf(bea_).JoinGameTeam(TeamOf(ann_).GameTeam()->Teamid)));
    const auto lose = [&] {
        bea_.GameSession().Disconnect();
        Until([&] { return StateOf(bea_) == PlayerState::Offline; });
    };
    lose();
    Wait(59);
    Enter(bea_, "bea");
    lose();
    Wait(59);
    EXPECT_EQ(Size(ann_), 2);
    Wait(1);
    Until([&] { return Size(ann_) == 1; });
    Enter(bea_, "bea");
    EXPECT_EQ(Size(bea_), 0);
}

// This happens when a program was killed and starts again: nobody waits for the former client, and friends
// find the new one.
TEST_F(GameTeamModuleThreads, ANewLoginEndsWhatTheFormerClientDid) {
    ASSERT_TRUE(Result(TeamOf(ann_).CreateGameTeam(Race)));
    const Text id = TeamOf(ann_).GameTeam()->Teamid;
    ASSERT_TRUE(Result(TeamOf(bea_).JoinGameTeam(id)));
    // The former connection still seems to be alive.
    KavraClient& again = Join("bea");
    Until([&] { return Size(ann_) == 1; });
    EXPECT_EQ(Size(again), 0);
    EXPECT_EQ(StateOf(again), PlayerState::Empty);

    ASSERT_TRUE(Result(TeamOf(again).JoinGameTeam(id)));
    ASSERT_TRUE(Result(TeamOf(again).GameTeamPrepare(false)));
    ASSERT_TRUE(Result(TeamOf(ann_).StartGameTeamMatch()));
    Until([&] { return MembersOf(ann_) == 2; });
    again.GameSession().Disconnect();
    EXPECT_EQ(StateOf(Join("bea")), PlayerState::Empty);
    Until([&] { return RoomOf(ann_) == nullptr && Size(ann_) == 1; });

    KavraClient& racer = *clients_.back();
    BeginRace({&racer});
    EXPECT_EQ(StateOf(racer), PlayerState::Gameing);
    racer.GameSession().Disconnect();
    KavraClient& home = Join("bea");
    EXPECT_EQ(StateOf(home), PlayerState::Empty);
    ASSERT_TRUE(Result(TeamOf(home).CreateGameTeam(Race)));
    EXPECT_TRUE(Result(TeamOf(ann_).JoinGameTeam(TeamOf(home).GameTeam()->Teamid)));
}

template <auto Operation, class... Args>
auto Ask(Args... args) {
    return [=](KavraClient& client) { return (client.GameTeamModule.Get()->*Operation)(args...); };
}

using Modules::GameTeamModule;
INSTANTIATE_TEST_SUITE_P(GameTeam, EveryCallThreads,
                         testing::Values(Calls{
                             {"Create", Ask<&GameTeamModule::CreateGameTeam>(1)},
                             {"CreateSingle", Ask<&GameTeamModule::CreateSingleGameTeam>(1)},
                             {"Join", Ask<&GameTeamModule::JoinGameTeam>("1")},
                             {"Search", Ask<&GameTeamModule::SearchGameTeam>("1")},
                             {"Leave", Ask<&GameTeamModule::LeaveGameTeam>("1")},
                             {"Prepare", Ask<&GameTeamModule::GameTeamPrepare>(true)},
                             {"Start", Ask<&GameTeamModule::StartGameTeamMatch>()},
                         }));

}  // namespace
}  // namespace Kavra::Client
