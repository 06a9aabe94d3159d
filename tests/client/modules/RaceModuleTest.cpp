#include "client/modules/BattleModule.h"
#include "client/modules/FriendModule.h"
#include "client/modules/MatchModule.h"
#include "client/modules/RaceModule.h"
#include "client/modules/RankModule.h"
#include "client/modules/SimulationTrainModule.h"
#include "client/modules/SkillModule.h"
#include "framework/core/collections/ArrayOf.h"
#include "gate/server/Flags.h"
#include "gate/server/Friends.h"
#include "gate/server/MailBox.schema.h"
#include "gate/server/News.h"
#include "gate/server/Quests.h"
#include "gate/server/Seasons.h"
#include "protocol/messages/shop/Items.schema.h"
#include "tables/sheets/KnownNumbers.h"
#include "tests/client/modules/MatchFixture.h"

using namespace Varnis;
using namespace Kavra::Data::Info;
using Kavra::Data::Proto::SeasonRaceItem;

namespace Kavra::Client {
namespace {

using Modules::RaceModule;
using Mode = RaceModule::GamePlayMode;

class RaceModuleThreads : public MatchFixture {
protected:
    struct Round {
        std::int32_t Rank;
        bool IsWin = true;
        std::int32_t Falls = 0;
        std::int32_t Distance = 900;
        std::int32_t Map = 0;
    };

    void Begin(GameMode mode, std::vector<std::int32_t> maps, PlayerNumMode number = PlayerNumMode::SINGLE) {
        WithPlayer(ann_, [&](Gate::Server::Player& player) {
            player.Lobby().On<Gate::Server::RaceBegan>()(player,
                                                         Gate::Server::RaceBegan{mode, number, 1, maps, 32});
        });
        rounds_ = 0;
    }
    // Reports a round that has really been played.
    std::int32_t Report(const Round& round) {
        HasPlayed(ann_, rounds_++, round.Rank, round.IsWin);
        return Say(round);
    }
    std::int32_t Say(const Round& round) {
        const auto item = MakeRef<SeasonRaceItem>();
        item->rank = round.Rank;
        item->isWin = round.IsWin;
        item->mileage = round.Distance;
        item->mapId = round.Map;
        return Result(races_.GameAccounts(item, Mode::Speed, 0, round.Falls, round.Rank, 0, 0, 0, 0, false));
    }
    std::int64_t Count(std::int32_t item) {
        std::int64_t count = 0;
        WithPlayer(ann_, [&](Gate::Server::Player& player) {
            count = item == Gate::Server::Bags::kExperience ? player.Role->exp
                                                            : Gate::Server::Bags::Count(player, item);
        });
        return count;
    }
    std::int32_t Flag(const char* key) {
        std::int32_t value = 0;
        WithPlayer(ann_,
                   [&](Gate::Server::Player& player) { value = Gate::Server::Flags::Get(player, key); });
        return value;
    }

    void StayAwayFor(int days) {
        ann_.Disconnect();
        WaitForLoss(ann_);
        server_.Advance(TimeSpan::FromDays(days));
        Enter(ann_, "ann");
    }

    int rounds_ = 0;  // rounds of this race that are over
    KavraClient& ann_ = Join("ann");
    RaceModule& races_ = *ann_.RaceModule;
};

TEST_F(RaceModuleThreads, EachRoundIsReportedOnceAndTheRacePaidOnce) {
    EXPECT_EQ(Report({1}), 500) << "in no race";
    EXPECT_EQ(Result(races_.GetSegment()), 0);
    Begin(GameMode::RANK, {1001, 1002, 3001});
    HasPlayed(ann_, rounds_++, 3);
    for (const Round& lie : {Round{.Rank = 3, .Falls = -1}, Round{.Rank = 3, .Distance = 2'000'000'000}})
        EXPECT_EQ(Say(lie), 500) << lie.Falls;
    EXPECT_EQ(Say({3}), 200);
    EXPECT_EQ(Count(2), 0) << "still in the race";
    EXPECT_EQ(Report({.Rank = 9, .IsWin = false, .Falls = 2}), 200);
    EXPECT_EQ(Report({1}), 500) << "out of it";

    EXPECT_EQ(Count(1), 95);
    EXPECT_EQ(Count(2), 65);
    const auto& profile = *races_.RaceInfo;
    EXPECT_EQ(profile.segmentScore, 10) << "pushed before the answer";
    ASSERT_EQ(profile.RaceList->Count(), 2);
    const SeasonRaceItem& last = *(*profile.RaceList)[0];
    EXPECT_EQ(last.mapId, 1002);
    EXPECT_EQ(last.GameMode, GameMode::RANK) << "not what the client says";
    EXPECT_EQ(last.seasonRaceId, 101);
    EXPECT_EQ(ann_.GameDataModule->CurrentRoundData.SeasonRaceItem->rank, 1) << "the last that was sent";
    EXPECT_EQ(Flag("fCount_dryRaces"), 0) << "she fell in the second round";
    EXPECT_EQ(Flag("fCount_rebirths"), 2);
    EXPECT_EQ(Flag("fCount_courses"), 1);

    EXPECT_EQ(Result(races_.GetLastRace(1)), 200);
    EXPECT_EQ(races_.RaceList->Count(), 1);
    EXPECT_EQ(RaceModule::GetModeStr(last), "单人排位");

    ann_.BattleModule->B2S_BattleTaskInfoRequest(1, nullptr);
    EXPECT_EQ(Result(races_.C2S_GrantGameReward(10101)), 500);
    Result(ann_.BattleModule->C2S_BattleMatchResult(1, 1, 1));
    EXPECT_EQ((*ann_.BattleModule->last_BattleMatchResultResponse->items)[1]->num, 65);
    EXPECT_EQ(Count(2), 65);
}

// 7% more: 8.4 coins for each race.
TEST_F(RaceModuleThreads, SkillsRaiseThePrizeAndKeepWhatIsLessThanOne) {
    Give(ann_, 1, 100'000);
    Give(ann_, 2, 2'800);
    for (const std::int32_t skill : {5, 7}) ASSERT_EQ(Result(ann_.SkillModule->UnLockSkill(skill)), 200);
    std::vector<std::int64_t> paid;
    for (int race = 0; race < 3; ++race) {
        Begin(GameMode::REST, {1001});
        EXPECT_EQ(Report({1}), 200);
        paid.push_back((*Result(ann_.BattleModule->C2S_BattleMatchResult(1001, 1, 0)))[1]->num);
    }
    EXPECT_EQ(paid, (std::vector<std::int64_t>{128, 128, 129}));
    EXPECT_EQ(Count(2), 385);
}

TEST_F(RaceModuleThreads, WhoStandsStillFinishesNoRace) {
    const auto finished = [&] {
        std::int64_t count = 0;
        WithPlayer(ann_, [&](Gate::Server::Player& player) {
            count = (*Gate::Server::Quests::Find(player, 1104)->process)[0];
        });
        return count;
    };
    const struct {
        const char* What;
        bool IsThrough, HasRun;
        int Races, Dry;
    } tests[] = {{"stands still", false, false, 0, 0},
                 {"runs, and passes nothing", false, true, 1, 0},
                 {"passes by standing still", true, false, 1, 0},
                 {"runs through", true, true, 2, 1}};
    for (const auto& test : tests) {
        Begin(GameMode::REST, {1001});
        WithPlayer(ann_, [&](Gate::Server::Player& player) {
            player.Lobby().On<Gate::Server::RoundPlayed>()(
                player, Gate::Server::RoundPlayed{0, 8, test.IsThrough, test.HasRun});
        });
        EXPECT_EQ(Say({8}), 200);
        EXPECT_EQ(finished(), test.Races) << test.What;
        EXPECT_EQ(Flag("fCount_dryRaces"), test.Dry) << test.What;
    }
}

// The second report is that of a client which was cut off before the answer.
TEST_F(RaceModuleThreads, ARoundThatComesTwiceCountsOnce) {
    Begin(GameMode::REST, {1001, 3001});
    for (const std::int32_t map : {1001, 3001}) {
        EXPECT_EQ(Report({.Rank = 1, .Map = map}), 200);
        EXPECT_EQ(Say({.Rank = 1, .Map = map}), 200);
    }
    EXPECT_EQ(races_.RaceInfo->RaceList->Count(), 2);
    EXPECT_TRUE((*races_.RaceInfo->RaceList)[0]->isChampion);
}

TEST_F(RaceModuleThreads, TheChampionIsFirstInTheLastRound) {
    Begin(GameMode::REST, {1001, 3001}, PlayerNumMode::MULTIPLE);
    EXPECT_EQ(Report({1}), 200);
    EXPECT_FALSE((*races_.RaceInfo->RaceList)[0]->isChampion);
    EXPECT_EQ(Result(races_.GameEliminateTeamWinReq()), 500);
    EXPECT_EQ(Report({1}), 200);
    EXPECT_TRUE((*races_.RaceInfo->RaceList)[0]->isChampion);
    EXPECT_EQ(Count(2), 120);
    EXPECT_EQ(races_.RaceInfo->segmentScore, 0) << "not a ranked race";
    EXPECT_EQ(Result(races_.GameEliminateTeamWinReq()), 200);
    EXPECT_EQ(Result(races_.GameEliminateTeamWinReq()), 500);
    EXPECT_EQ(Flag("fCount_dryRaces"), 1) << "two rounds are one race";
    Begin(GameMode::REST, {3001});
    EXPECT_EQ(Report({.Rank = 9, .IsWin = false}), 200);
    EXPECT_EQ(Flag("fCount_dryRaces"), 1) << "where the last one stands wins, she fell";
}

TEST_F(RaceModuleThreads, TheMatchSaysWhoIsThrough) {
    Begin(GameMode::RANK, {1001, 1002, 3001});
    EXPECT_EQ(Say({1}), 500) << "nobody has seen her there";
    HasPlayed(ann_, 0, 7);
    HasPlayed(ann_, 0, 1);
    HasPlayed(ann_, 1, 12, false);
    EXPECT_EQ(Say({1}), 200);
    EXPECT_EQ((*races_.RaceInfo->RaceList)[0]->rank, 7) << "and no better when it was played again";
    EXPECT_EQ(Say({1}), 200) << "held up by a lost connection";
    EXPECT_EQ((*races_.RaceInfo->RaceList)[0]->rank, 12);
    EXPECT_FALSE((*races_.RaceInfo->RaceList)[0]->isWin);
    EXPECT_EQ(Say({1}), 500) << "out of it";
}

TEST_F(RaceModuleThreads, WhatNobodyCouldReportCountsAllTheSame) {
    BeginRace({&ann_});
    for (int round = 0; round < 3; ++round) HasPlayed(ann_, round, 1);
    EXPECT_EQ(Result(ann_.MatchModule->C2S_ClientLeaveRoomRequest()), 200);
    EXPECT_EQ(Count(2), 120) << "the champion's";
}

// The player leaves as players do.
TEST_F(RaceModuleThreads, WhoLeavesIsPaidAsTheLastOfHisRound) {
    BeginRace({&ann_});
    EXPECT_EQ(Report({1}), 200);
    EXPECT_EQ(Count(2), 0) << "still in the race";
    EXPECT_EQ(Result(ann_.MatchModule->C2S_ClientLeaveRoomRequest()), 200);
    EXPECT_EQ(Count(2), 55) << "that of place 16";
    EXPECT_EQ(Report({1}), 500);
}

// The player leaves as players do, and has 100 points.
TEST_F(RaceModuleThreads, WhoLeavesARankedRaceIsTheLastOfHisRound) {
    enum Way { Leaves, IsNotLetIn, IsLost };
    struct Case {
        const char* Name;
        int Passed;  // rounds, always as the first one
        bool HasCompany;
        Way How;
        std::int32_t Points;
    };
    KavraClient& bea = Join("bea");
    const auto points = [&] {
        std::int32_t score = 0;
        WithPlayer(ann_, [&](Gate::Server::Player& player) {
            score = player.Get<Data::Proto::QuenRaceInfo>().segmentScore;
        });
        return score;
    };
    for (const Case& one :
         {Case{"first round", 0, false, Leaves, 90}, Case{"second", 1, false, Leaves, 110},
          Case{"third", 2, true, Leaves, 120}, Case{"turned away", 0, true, IsNotLetIn, 100},
          Case{"lost among bots", 0, false, IsLost, 90}, Case{"lost among others", 0, true, IsLost, 90}}) {
        SCOPED_TRACE(one.Name);
        WithPlayer(ann_, [](Gate::Server::Player& player) {
            player.Get<Data::Proto::QuenRaceInfo>().segmentScore = 100;
            player.Role->Level = 1;  // finds others as quickly as before
        });
        const std::int64_t coins = Count(2);
        Choose(ann_, GameMode::RANK);
        Choose(bea, GameMode::RANK);
        BeginRace(one.HasCompany ? std::vector{&ann_, &bea} : std::vector{&ann_});
        if (one.How != IsNotLetIn) EXPECT_TRUE(Result(ann_.GameDataModule->SetGameMatchRoomState()));
        for (rounds_ = 0; rounds_ < one.Passed;) EXPECT_EQ(Report({1}), 200);
        if (one.How == IsLost) {
            ann_.GameSession().Disconnect();
            WaitForLoss(ann_);
            Wait(60);
            EXPECT_EQ(points(), one.Points);
            Enter(ann_, "ann");
        } else {
            EXPECT_EQ(Result(ann_.MatchModule->C2S_ClientLeaveRoomRequest()), 200);
        }
        EXPECT_EQ(points(), one.Points);
        EXPECT_EQ(Result(races_.GetSegment()), one.Points);
        EXPECT_EQ(Count(2) > coins, one.Passed > 0) << "coins are for the rounds before";
        EXPECT_EQ(Report({1}), 500) << "she is out of it";
        Result(bea.MatchModule->C2S_ClientLeaveRoomRequest());
    }
}

// Ann has won a round, and Bea is in the first one. Both have 100 points. The race of Cyd, who came first,
// cannot end, since she has lost her list of friends.
TEST_F(RaceModuleThreads, WhenTheServerEndsNobodyHasLeftHisRace) {
    std::optional<LobbyServer> server(Settings(folder_ / "players"));
    GoTo(*server);
    std::vector<Text> ids;
    for (const char* const name : {"cyd", "ann", "bea"}) {
        KavraClient& client = Join(name);
        ids.push_back(client.CharacterModule->GetRoleId());
        Choose(client, GameMode::RANK);
        ASSERT_TRUE(Result(client.GameMatchModule->StartSingleMatch(Race)));
    }
    server->Advance(TimeSpan::FromSeconds(10));
    for (const auto& client : clients_) Until([&] { return MembersOf(*client) == 32; });
    ASSERT_TRUE(Result(clients_[0]->GameMatchModule->CreateDetsimRoomSuccess()));
    for (const auto& client : clients_) EXPECT_TRUE(Result(client->GameDataModule->SetGameMatchRoomState()));
    server->WithPlayers([&](Gate::Server::Players& players) {
        for (const Text& id : ids) players.Find(id)->Get<Data::Proto::QuenRaceInfo>().segmentScore = 100;
        players.Lobby().On<Gate::Server::RoundPlayed>()(*players.Find(ids[1]),
                                                        Gate::Server::RoundPlayed{0, 1, true});
        players.Find(ids[0])->Get<QuenFriendInfo>().FriendList = nullptr;
    });
    RecordedLog::Take();
    server.reset();
    EXPECT_EQ(std::ranges::count(RecordedLog::Take(), "ERROR LobbyServer - A service failed"), 1);
    server.emplace(Settings(folder_ / "players"));
    const auto check = [&](const Text& id, std::int32_t points, bool isPaid) {
        server->WithPlayers([&](Gate::Server::Players& players) {
            const Gate::Server::Player& player = *players.Find(id);
            EXPECT_EQ(player.Look<Data::Proto::QuenRaceInfo>().segmentScore, points);
            EXPECT_EQ(Gate::Server::Bags::Count(player, 2) > 0, isPaid);
        });
    };
    check(ids[1], 110, true);
    check(ids[2], 100, false);
    GoTo(server_);
}

TEST_F(RaceModuleThreads, EverybodySeesTheNewRankAtOnce) {
    KavraClient& bea = Join("bea");
    WithPlayer(ann_, [&](Gate::Server::Player& player) {
        Gate::Server::Friends::Befriend(player,
                                        *player.Lobby().Players.Find(bea.CharacterModule->GetRoleId()));
    });
    Choose(ann_, GameMode::RANK);
    ASSERT_TRUE(Result(ann_.GameTeamModule->CreateGameTeam(Race)));
    ASSERT_TRUE(Result(bea.GameTeamModule->JoinGameTeam(ann_.GameTeamModule->GameTeam()->Teamid)));
    Begin(GameMode::RANK, {1001});
    EXPECT_EQ(Report({1}), 200);
    EXPECT_EQ(races_.RaceInfo->segmentScore, 40);
    const auto inTeam = [&](KavraClient& client) { return client.GameTeamModule->GameTeam()->GetLeader(); };
    EXPECT_EQ(inTeam(ann_)->RoleSegmentScore, 40);
    Until([&] { return inTeam(bea)->RoleSegmentScore == 40; });
    Until([&] { return (*bea.FriendModule->friendList)[0]->SegmentScore == 40; });

    ASSERT_TRUE(Result(bea.GameTeamModule->GameTeamPrepare(false)));
    ASSERT_TRUE(Result(ann_.GameTeamModule->StartGameTeamMatch()));
    EXPECT_EQ((*RoomOf(ann_)->GameMembers)[0]->ELO, 40) << "matches are looked for by it, too";
}

// Profiles of unknown roles are empty, since the caller counts on one for each role.
TEST_F(RaceModuleThreads, ProfilesComeInTheOrderAskedFor) {
    const Text id = ann_.CharacterModule->GetRoleId();
    WithPlayer(ann_, [](Gate::Server::Player& player) {
        player.Get<Data::Proto::QuenRaceInfo>().segmentScore = 70;
    });
    const auto profiles = Result(races_.C2S_GetRaceInfoByUid(ArrayOf<Text>({"nobody", id, nullptr})));
    ASSERT_EQ(profiles->Count(), 3);
    EXPECT_EQ((*profiles)[0]->segmentScore, 0);
    EXPECT_EQ((*profiles)[1]->segmentScore, 70);
    EXPECT_NE((*profiles)[2]->TimeTrial, nullptr);
}

TEST_F(RaceModuleThreads, SegmentsAndSeasonsPayOnce) {
    const auto letters = [&] { return Letters(ann_, 2); };
    WithPlayer(ann_, [](Gate::Server::Player& player) {
        player.Get<Data::Proto::QuenRaceInfo>().segmentScore = 160;
    });
    EXPECT_EQ(Result(races_.ReceiveSegmentReward(4)), 1);
    EXPECT_EQ(Result(races_.ReceiveSegmentReward(4)), 0);
    EXPECT_EQ(Result(races_.ReceiveSegmentReward(7)), 0) << "too early";
    EXPECT_EQ(Count(4), 3);
    EXPECT_TRUE(Result(races_.GetSegmentRewardFlag("fSegmentReward_4")));
    EXPECT_FALSE(Result(races_.GetSegmentRewardFlag("fSegmentReward_1")));
    EXPECT_EQ(Flag("redRank"), Data::Badges::kSeen) << "the way there is locked";
    Give(ann_, Data::Items::kExperience, 10'000);
    EXPECT_EQ(Flag("redRank"), Data::Badges::kNew) << "the first reward waits";

    StayAwayFor(250);
    EXPECT_EQ(Result(races_.C2S_GetSeasonId()), 101);
    Begin(GameMode::RANK, {1001});
    EXPECT_EQ(Report({1}), 200);
    const int before = letters();
    while (Result(races_.C2S_GetSeasonId()) == 101) {
        EXPECT_EQ(letters(), before) << "the season goes on";
        Heard<EventConstants::OnRaceInfoUpdate> heard(ann_);
        server_.Advance(TimeSpan::FromDays(1));
        Until([&] { return heard.Events.size() == 1; });
    }
    EXPECT_EQ(races_.SeasonRaceId, 102);
    EXPECT_EQ(letters(), before + 1);
    EXPECT_EQ(races_.RaceInfo->segmentScore, 200) << "no season takes any";
    server_.Advance(TimeSpan::FromDays(2));
    EXPECT_EQ(letters(), before + 1);
}

TEST_F(RaceModuleThreads, TheBestRankCountsForEver) {
    const auto add = [&](std::int32_t points) {
        WithPlayer(ann_,
                   [&](Gate::Server::Player& player) { Gate::Server::Seasons::AddPoints(player, points); });
    };
    Give(ann_, Data::Items::kExperience, 10'000);
    add(450);
    add(-50);
    for (const std::int32_t reward : {1, 4, 7}) {
        EXPECT_EQ(Flag("redRank"), Data::Badges::kNew);
        EXPECT_EQ(Result(races_.ReceiveSegmentReward(reward)), 1);
    }
    EXPECT_EQ(Flag("redRank"), Data::Badges::kSeen) << "nothing waits";
    EXPECT_EQ(Count(4003), 1);
}

// She ends the season at rank 18, and has had the outfit of rank 17 before.
TEST_F(RaceModuleThreads, TheSeasonBringsThePiecesOfLowerRanks) {
    Give(ann_, 106010, 1);
    WithPlayer(ann_, [&](Gate::Server::Player& player) { Gate::Server::Seasons::AddPoints(player, 2'600); });
    StayAwayFor(300);
    std::vector<std::int32_t> came;
    for (const auto& [item, count] : InLetters(ann_, 2)) came.push_back(item);
    EXPECT_EQ(came, (std::vector{2, 3, 4002, 4004}));

    // While that letter waits, a better season ends.
    WithPlayer(ann_, [&](Gate::Server::Player& player) { Gate::Server::Seasons::AddPoints(player, 2'600); });
    StayAwayFor(300);
    EXPECT_EQ(Letters(ann_, 2), 2);
    EXPECT_EQ(InLetters(ann_, 2).Count(4002), 1);
}

TEST_F(RaceModuleThreads, TrialsKeepTheBestTime) {
    const auto run = [&](std::int32_t map, std::int64_t milliseconds) {
        WithPlayer(ann_, [&](Gate::Server::Player& player) {
            player.Lobby().On<Gate::Server::SingleGameOver>()(
                player, Gate::Server::SingleGameOver{map, milliseconds});
        });
    };
    EXPECT_TRUE(Result(races_.Init()));
    run(1031, 20'000);  // first steps bring nothing
    EXPECT_EQ(Count(2), 0);
    run(1006, 50'000);
    run(1006, 40'000);
    run(1006, 60'000);
    run(1006, 180'000);  // when the time is up
    run(1006, 2'000);    // nobody is so fast
    run(1002, 0);        // a story
    EXPECT_EQ(Count(2), 30);
    EXPECT_EQ(ann_.BattleModule->SelectLevel, 1001) << "the first one";
    Result(ann_.BattleModule->ClientBattleResultRequest(0, 1));
    EXPECT_EQ(ann_.BattleModule->last_ClientBattleResultResponse->curtime, 60'000);
    EXPECT_EQ(ann_.RankModule->Data->Get(1001), 40'000);
    EXPECT_EQ(races_.RaceInfo->TimeTrial->TimeTrialResult->Count(), 2);

    EXPECT_EQ(Result(races_.C2S_ClientUpdateTimingSelectedMapRequest(1006)), 200);
    EXPECT_EQ(Result(races_.C2S_ClientUpdateTimingSelectedMapRequest(1031)), 500) << "not on offer";
    EXPECT_EQ(races_.GetTimingSelectMap(), 1006);
}

TEST_F(RaceModuleThreads, TrainingsAreCounted) {
    auto& module = *ann_.SimulationTrainModule;
    const auto left = [&] {
        Result(module.C2S_GetSimulationTrainInfo());
        return module.SimulationTrainInfos->Get(2)->ChallengeTime;
    };
    Text said;
    const Subscription hears =
        ann_.GameSession().OnRequestEnd.Subscribe([&](auto&, auto*, const Ref<Object>& answer, auto&) {
            said = answer.Cast<Varnis::Protocol::Response>()->s2c_msg;
        });
    const auto canStart = [&] {
        Choose(ann_, GameMode::CURLING);
        return Result(ann_.GameMatchModule->StartSingleMatch(Curling));
    };
    for (int tries = 3; tries > 0; --tries) {
        EXPECT_EQ(left(), tries);
        EXPECT_TRUE(canStart());
        Begin(GameMode::CURLING, {2001});
    }
    EXPECT_EQ(module.SimulationTrainInfos->Count(), 1) << "all would lead onto the ice";
    EXPECT_EQ(left(), 0);
    EXPECT_FALSE(canStart());
    EXPECT_EQ(said, Data::GameDataManager::Lang("参赛次数不足，参赛失败！"));
    EXPECT_EQ(Result(ann_.MatchModule->C2S_ClientSingleMatchRequest(true)), 500) << "nor by another way";
    server_.Advance(TimeSpan::FromDays(1));
    EXPECT_EQ(left(), 3);
    EXPECT_TRUE(canStart());
}

template <auto Operation, class... Args>
auto Ask(Args... args) {
    return [=](KavraClient& client) { return (client.RaceModule.Get()->*Operation)(args...); };
}

INSTANTIATE_TEST_SUITE_P(
    Race, EveryCallThreads,
    testing::Values(Calls{
        {"GetLastRace", Ask<&RaceModule::GetLastRace>(3)},
        {"GetSegment",
         [](KavraClient& client) {
             client.RaceModule->RaceInfo = nullptr;
             return client.RaceModule->GetSegment();
         }},
        {"GameAccounts",
         [](KavraClient& client) {
             return client.RaceModule->GameAccounts(MakeRef<SeasonRaceItem>(), Mode::Speed, 0, 0, 1, 0, 0, 0,
                                                    0, true);
         }},
        {"UpdateTimingSelectedMap", Ask<&RaceModule::C2S_ClientUpdateTimingSelectedMapRequest>(1001)},
        {"GrantGameReward", Ask<&RaceModule::C2S_GrantGameReward>(1)},
        {"GameEliminateTeamWin", Ask<&RaceModule::GameEliminateTeamWinReq>()},
        {"GetSegmentRewardFlag", Ask<&RaceModule::GetSegmentRewardFlag>("a")},
        {"ReceiveSegmentReward", Ask<&RaceModule::ReceiveSegmentReward>(1)},
        {"GetRaceInfoByUid", Ask<&RaceModule::C2S_GetRaceInfoByUid>(MakeRef<Array<Text>>(1))},
        {"GetSeasonId", Ask<&RaceModule::C2S_GetSeasonId>()},
        {"BattleResult",
         [](KavraClient& client) { return client.BattleModule->ClientBattleResultRequest(1, 2); }},
        {"BattleMatchResult",
         [](KavraClient& client) { return client.BattleModule->C2S_BattleMatchResult(1, 2, 3); }},
        {"GetSimulationTrainInfo",
         [](KavraClient& client) { return client.SimulationTrainModule->C2S_GetSimulationTrainInfo(); }},
    }));

}  // namespace
}  // namespace Kavra::Client
