#include "client/modules/BattleModule.h"
#include "client/modules/RankModule.h"
#include "gate/server/News.h"
#include "tests/client/modules/EveryCall.h"

using namespace Varnis;
using namespace Kavra::Data::Info;

namespace Kavra::Client {
namespace {

using Modules::RankModule;

class RankModuleThreads : public LobbyFixture {
protected:
    static std::string Names(const RankModule::Board& board) {
        std::string names;
        for (const auto& row : *board)
            names += row->member->role_name.Str() + " " + std::to_string(row->score) + ", ";
        return names;
    }

    KavraClient& ann_ = Join("ann");
    KavraClient& bea_ = Join("bea");
    KavraClient& cyd_ = Join("cyd");
    RankModule& ranks_ = *ann_.RankModule;
};

TEST_F(RankModuleThreads, TheBestStandFirst) {
    const auto give = [&](const KavraClient& client, std::int32_t score) {
        WithPlayer(client, [&](Gate::Server::Player& player) {
            player.Get<Data::Proto::QuenRaceInfo>().segmentScore = score;
        });
    };
    give(ann_, 20);
    give(bea_, 50);
    EXPECT_EQ(Result(ranks_.GetRanking(RankingType::Segment)), 200);
    EXPECT_EQ(Names(ranks_.RankingList->Get(RankingType::Segment)), "bea 50, ann 20, ")
        << "who has nothing is not there";

    give(cyd_, 30);
    WithPlayer(ann_, [&](Gate::Server::Player& player) {
        const auto cyd = MakeRef<FriendInfo>();
        cyd->RoleId = cyd_.CharacterModule->GetRoleId();
        player.Get<QuenFriendInfo>().FriendList->Add(cyd);
    });
    EXPECT_EQ(Result(ranks_.GetFriendRanking(RankingType::Segment)), 200);
    EXPECT_EQ(Names(ranks_.FriendRankingList->Get(RankingType::Segment)), "cyd 30, ann 20, ");
    EXPECT_EQ(Names(ranks_.RankingList->Get(RankingType::Segment)), "bea 50, ann 20, ");
    give(cyd_, 20);
    EXPECT_EQ(Result(ranks_.GetFriendRanking(RankingType::Segment)), 200);
    EXPECT_EQ(Names(ranks_.FriendRankingList->Get(RankingType::Segment)), "ann 20, cyd 20, ")
        << "equals keep the order of all players";

    EXPECT_EQ(Result(ranks_.GetRanking(static_cast<RankingType>(9))), 500);
    EXPECT_FALSE(ranks_.RankingList->ContainsKey(static_cast<RankingType>(9)));
    EXPECT_TRUE(Result(ranks_.RequestPlayerRankingData(0)));
    EXPECT_EQ(ranks_.RankListData->Get(0)->role_order, 2);
    EXPECT_FALSE(Result(ranks_.RequestPlayerRankingData(9)));
}

TEST_F(RankModuleThreads, TheFastestStandFirst) {
    const auto run = [&](const KavraClient& client, std::int64_t milliseconds) {
        WithPlayer(client, [&](Gate::Server::Player& player) {
            player.Lobby().On<Gate::Server::SingleGameOver>()(
                player, Gate::Server::SingleGameOver{1001, milliseconds});
        });
    };
    run(ann_, 50'000);
    run(bea_, 40'000);
    // The server goes by its own clock.
    Result(ranks_.SubmitTimingRaceScore(1, 1001));
    EXPECT_EQ(Result(ranks_.GetTimeRank(1001)), 200);
    EXPECT_EQ(Result(ranks_.GetFriendTimeRank(1001)), 200);
    EXPECT_EQ(Names(ranks_.TimeRank->Get(1001)), "bea 40000, ann 50000, ");
    EXPECT_EQ(Names(ranks_.TimeRank->Get(91001)), "ann 50000, ");

    Result(ranks_.GetMyLevelRank());
    EXPECT_EQ(ranks_.Data->Get(1001), 50'000);
    ann_.BattleModule->SetSelectLevel(1001);
    Result(ranks_.GetLevelRank());
    EXPECT_EQ(ranks_.last_ClientQueryRankListResponse->role_order, 2);

    // A row contains what it shows of a player. A player who was deleted has none.
    const Text id = bea_.CharacterModule->GetRoleId(), account = bea_.CharacterModule->RoleInfo->account_uuid;
    WithPlayer(bea_, [](Gate::Server::Player& player) { player.Role->nameColorId = 3; });
    EXPECT_EQ(Result(ranks_.GetTimeRank(1001)), 200);
    const auto snap = (*ranks_.TimeRank->Get(1001))[0]->roleSnap.Cast<QuenRoleSnap>();
    EXPECT_EQ(snap->name, "bea");
    EXPECT_EQ(snap->nameColorId, 3u);
    bea_.GameSession().Disconnect();
    Until([&] {
        bool isThere = false;
        WithPlayer(bea_, [&](Gate::Server::Player& player) { isThere = player.IsInGame(); });
        return !isThere;
    });
    server_.WithPlayers(
        [&](Gate::Server::Players& players) { players.DeleteRole(*players.FindByUuid(account), id); });
    EXPECT_EQ(Result(ranks_.GetTimeRank(1001)), 200);
    EXPECT_EQ(Names(ranks_.TimeRank->Get(1001)), "ann 50000, ");
}

TEST_F(RankModuleThreads, AFullBoardSaysAllThatItShows) {
    server_.WithPlayers([](Gate::Server::Players& players) {
        for (int i = 0; i < 2'000; ++i) {
            const std::string name = "Toy " + std::to_string(i);
            Gate::Server::Player& toy = players.AddRole(players.GetOrAdd(name), name, 0);
            toy.Role->Avatar = players.All().front()->Role->Avatar;
            toy.Role->exp = i + 1;
            toy.Role->nameColorId = 3;
        }
    });
    EXPECT_EQ(Result(ranks_.GetRanking(RankingType::Level)), 200);
    const auto board = ranks_.RankingList->Get(RankingType::Level);
    ASSERT_EQ(board->Count(),
              Tables()->GetRankTemplate(static_cast<int>(RankingType::Level))->LeaderboardDisplay);
    int place = 0;
    for (const auto& row : *board) {
        const auto snap = row->roleSnap.Cast<QuenRoleSnap>();
        EXPECT_EQ(row->score, 2'000 - place++);
        EXPECT_EQ(snap->uuid, row->member->role_id);
        EXPECT_EQ(snap->name, row->member->role_name);
        EXPECT_EQ(snap->nameColorId, 3u);
        EXPECT_GT(snap->avatar->Count(), 0);
        EXPECT_TRUE(snap->account_uuid.IsNullOrEmpty());
    }
}

template <auto Operation, class... Args>
auto Ask(Args... args) {
    return [=](KavraClient& client) { return (client.RankModule.Get()->*Operation)(args...); };
}

INSTANTIATE_TEST_SUITE_P(Rank, EveryCallThreads,
                         testing::Values(Calls{
                             {"GetRanking", Ask<&RankModule::GetRanking>(RankingType::Level)},
                             {"GetFriendRanking", Ask<&RankModule::GetFriendRanking>(RankingType::Like)},
                             {"GetTimeRank", Ask<&RankModule::GetTimeRank>(1001)},
                             {"GetFriendTimeRank", Ask<&RankModule::GetFriendTimeRank>(1001)},
                             {"SubmitRankingScore", Ask<&RankModule::SubmitRankingScore>(1.0f)},
                             {"SubmitTimingRaceScore", Ask<&RankModule::SubmitTimingRaceScore>(1.0f, 1001)},
                             {"GetRankInfo", Ask<&RankModule::GetRankInfo>("")},
                             {"RequestPlayerRankingData", Ask<&RankModule::RequestPlayerRankingData>(0)},
                             {"GetLevelRank", Ask<&RankModule::GetLevelRank>()},
                             {"GetMyLevelRank", Ask<&RankModule::GetMyLevelRank>()},
                         }));

}  // namespace
}  // namespace Kavra::Client
