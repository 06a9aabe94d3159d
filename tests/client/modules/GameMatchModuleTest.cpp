#include <array>
#include <optional>
#include <set>

#include "client/modules/FriendModule.h"
#include "framework/core/collections/ArrayOf.h"
#include "gate/server/Friends.h"
#include "gate/server/MatchRooms.h"
#include "gate/server/Matches.h"
#include "gate/server/News.h"
#include "protocol/messages/race/Seasons.schema.h"
#include "tests/client/modules/MatchFixture.h"

using namespace Varnis;
using namespace Kavra::Data::Info;

namespace Kavra::Client {
namespace {

using Gate::Server::Player;

class GameMatchModuleThreads : public MatchFixture {
protected:
    using Orders =
        Heard<EventConstants::OnGameMatchRoomCreateDetsimRoom, EventConstants::OnGameMatchRoomStartGame>;

    static Modules::GameMatchModule& MatchOf(KavraClient& client) { return *client.GameMatchModule; }

    void Enters(KavraClient& client, std::int32_t level, std::int32_t score) {
        WithPlayer(client, [&](Player& player) {
            player.Role->Level = level;
            player.Get<Data::Proto::QuenRaceInfo>().segmentScore = score;
        });
        ASSERT_TRUE(Result(MatchOf(client).StartSingleMatch(Race)));
    }

    KavraClient& ann_ = Join("ann");
    KavraClient& bea_ = Join("bea");
};

TEST_F(GameMatchModuleThreads, ARoomFillsUntilOneCreatesTheBattle) {
    Orders ann(ann_), bea(bea_);
    std::vector<Gate::Server::RaceBegan> begun;
    WithPlayer(ann_, [&](Player& player) {
        player.Lobby().On<Gate::Server::RaceBegan>().Add(
            [&](Player&, const Gate::Server::RaceBegan& news) { begun.push_back(news); });
    });
    ASSERT_TRUE(Result(MatchOf(ann_).StartSingleMatch(Race)));
    EXPECT_EQ(MembersOf(ann_), 1);
    ASSERT_TRUE(Result(MatchOf(bea_).StartSingleMatch(Race)));
    Until([&] { return MembersOf(ann_) == 2; });
    EXPECT_FALSE(Result(MatchOf(ann_).CreateDetsimRoomSuccess())) << "nobody asked for it";

    Wait(2);
    Until([&] { return MembersOf(bea_) == 18; });
    Wait(2);
    Until([&] { return MembersOf(bea_) == 32 && ann.Events.size() == 1 && bea.Events.size() == 1; });
    const GameMatchRoomData& room = *RoomOf(bea_);
    EXPECT_EQ(room.FixedMap->Count(), 3);
    for (const std::int32_t map : *room.FixedMap) EXPECT_GT(map, 0);
    std::set<Text> names;
    for (const Ref<GameMember>& member : *room.GameMembers) names.insert(member->Role->name);
    EXPECT_EQ(names.size(), 32u);
    EXPECT_FALSE(room.DetsimAppId.IsNullOrEmpty());
    EXPECT_EQ(RoomOf(ann_)->RoomId, room.RoomId);

    // Nobody waits for the client of ann, which does not create the battle.
    EXPECT_TRUE(begun.empty());
    ASSERT_TRUE(Result(MatchOf(bea_).CreateDetsimRoomSuccess()));
    Until([&] { return ann.Events.size() == 2; });
    constexpr std::int32_t create = EventConstants::OnGameMatchRoomCreateDetsimRoom;
    constexpr std::int32_t start = EventConstants::OnGameMatchRoomStartGame;
    EXPECT_EQ(ann.Events, (std::vector{create, start}));
    EXPECT_EQ(bea.Events, (std::vector{create, start}));
    EXPECT_TRUE(Result(MatchOf(ann_).CreateDetsimRoomSuccess())) << "late, and too late";

    WithPlayer(ann_, [&](Player& player) {
        ASSERT_EQ(begun.size(), 2u);
        EXPECT_EQ(begun[0].Maps.size(), 3u);
        EXPECT_EQ(begun[0].Members, 32);
        EXPECT_EQ(Gate::Server::Matches::StateOf(player), PlayerState::Gameing);
        EXPECT_EQ(begun[0].Racers.size(), 2u);
    });
    EXPECT_FALSE(Result(MatchOf(ann_).LeaveMatch())) << "she races";
    EXPECT_NE(RoomOf(ann_), nullptr);
}

// A player who races alone is told to create the battle, and nothing more.
TEST_F(GameMatchModuleThreads, OnTheIceThereIsOneRound) {
    Orders ann(ann_);
    std::vector<std::int32_t> maps;
    WithPlayer(ann_, [&](Player& player) {
        player.Lobby().On<Gate::Server::RaceBegan>().Add(
            [&](Player&, const Gate::Server::RaceBegan& news) { maps = news.Maps; });
    });
    Choose(ann_, GameMode::CURLING);
    EXPECT_FALSE(Result(MatchOf(ann_).StartSingleMatch(Race)));
    EXPECT_EQ(RoomOf(ann_), nullptr) << "without a team there is no match";
    ASSERT_TRUE(Result(MatchOf(ann_).StartSingleMatch(Curling)));
    Wait(2);
    Until([&] { return ann.Events.size() == 1; });
    EXPECT_EQ(MembersOf(ann_), 8);
    ASSERT_TRUE(Result(MatchOf(ann_).CreateDetsimRoomSuccess()));
    EXPECT_EQ(ann.Events.size(), 1u);
    WithPlayer(ann_, [&](Player&) { EXPECT_EQ(maps, std::vector{2001}); });
}

TEST_F(GameMatchModuleThreads, PlayersMeetTheirLike) {
    KavraClient &cyd = Join("cyd"), &dan = Join("dan");
    Enters(ann_, 1, 0);
    Enters(bea_, 9, 900);
    Enters(cyd, 9, 800);
    Enters(dan, 9, 1800);
    EXPECT_EQ(MembersOf(ann_), 1);
    EXPECT_NE(RoomOf(cyd)->RoomId, RoomOf(bea_)->RoomId);
    Until([&] { return MembersOf(bea_) == 2; });
    EXPECT_EQ(RoomOf(dan)->RoomId, RoomOf(bea_)->RoomId);
}

// As long as this object lives, no bots come to better players, and each step of a room takes ten seconds.
// The server reads the rows only when it is called afterwards.
class WithoutBots {
public:
    explicit WithoutBots(const Data::GameDataManager& tables) {
        for (std::size_t i = 0; i < rows_.size(); ++i) {
            rows_[i] = tables.GetMatchRandom(static_cast<std::int32_t>(i) + 2);
            bots_[i] = std::exchange(rows_[i]->InsertAI, nullptr);
            waits_[i] = std::exchange(rows_[i]->WaitTime, ArrayOf<std::int32_t>({10, 10, 10, 10}));
        }
    }
    ~WithoutBots() {
        for (std::size_t i = 0; i < rows_.size(); ++i) {
            rows_[i]->InsertAI = bots_[i];
            rows_[i]->WaitTime = waits_[i];
        }
    }
    WithoutBots(const WithoutBots&) = delete;
    WithoutBots& operator=(const WithoutBots&) = delete;

private:
    std::array<Ref<Data::Table::Data::MatchRandom>, 2> rows_;
    std::array<Ref<Array<std::int32_t>>, 2> bots_;
    std::array<Ref<Array<std::int32_t>>, 2> waits_;
};

TEST_F(GameMatchModuleThreads, RoomsMergeAndAtLastGiveUp) {
    const WithoutBots rules(*Tables());
    Heard<EventConstants::OnGameMatchRoomTimeUpStopMatch> ann(ann_), bea(bea_);
    Enters(ann_, 9, 900);
    Enters(bea_, 9, 840);
    Wait(29);
    EXPECT_EQ(MembersOf(ann_), 1);
    Wait(1);
    Until([&] { return MembersOf(ann_) == 2 && MembersOf(bea_) == 2; });
    EXPECT_TRUE(ann.Events.empty());
    Wait(10);
    Until([&] { return ann.Events.size() == 1 && bea.Events.size() == 1; });
    EXPECT_EQ(RoomOf(ann_), nullptr);
    EXPECT_TRUE(Result(MatchOf(ann_).StartSingleMatch(Race))) << "she can try again";
}

// All who wait are sent the whole room, and friends their whole list.
TEST_F(GameMatchModuleThreads, WhoComesAndGoesWithoutAPauseFillsNobodysLine) {
    using Gate::Server::MatchRooms;
    const auto enter = [](Player& player) {
        player.Lobby().Get<MatchRooms>().Enter({.Members = {MatchRooms::MemberOf(player)},
                                                .Kind = player.Lobby().Tables().GetGameTeamTemplate(Race),
                                                .GameMode = GameMode::RANK,
                                                .PlayerNumMode = PlayerNumMode::SINGLE,
                                                .OnOver = [] {}});
    };
    WithPlayer(bea_, enter);
    WithPlayer(ann_, [&](Player& ann) {
        Gate::Server::Friends::Befriend(ann, *ann.Lobby().Players.Find(bea_.CharacterModule->GetRoleId()));
    });
    // Her answer comes behind all news.
    const auto hear = [&] { EXPECT_TRUE(Result(bea_.CharacterModule->ChangeSignRequest("Hop!"))); };
    hear();
    Heard<EventConstants::OnGameMatchRoomUpdate, EventConstants::OnUpdateFriend> bea(bea_);
    WithPlayer(ann_, [&](Player& ann) {
        for (int i = 0; i < 500; ++i) {
            enter(ann);
            ann.Lobby().Get<MatchRooms>().LeaveQueue(ann.Id());
        }
        enter(ann);
    });
    Wait(1);
    hear();
    EXPECT_LT(bea.Count(EventConstants::OnGameMatchRoomUpdate), 500);
    EXPECT_LT(bea.Count(EventConstants::OnUpdateFriend), 500);
    EXPECT_EQ(MembersOf(bea_), 2);
    EXPECT_EQ((*bea_.FriendModule->friendList)[0]->State, PlayerState::Team);
}

// This happens when no client can reach the battles.
TEST_F(GameMatchModuleThreads, ARoomWithoutABattleGivesUp) {
    Heard<EventConstants::OnGameMatchRoomTimeUpStopMatch> ann(ann_);
    ASSERT_TRUE(Result(MatchOf(ann_).StartSingleMatch(Race)));
    Wait(10);
    Until([&] { return MembersOf(ann_) == 32; });
    Wait(100);
    EXPECT_NE(RoomOf(ann_), nullptr) << "somebody may be coming back";
    Wait(20);
    Until([&] { return ann.Events.size() == 1; });
    EXPECT_EQ(RoomOf(ann_), nullptr);
    EXPECT_TRUE(Result(MatchOf(ann_).StartSingleMatch(Race))) << "she can try again";
}

TEST_F(GameMatchModuleThreads, WhoComesBackHearsWhatHeMissed) {
    for (KavraClient* const client : {&ann_, &bea_})
        ASSERT_TRUE(Result(MatchOf(*client).StartSingleMatch(Race)));
    bea_.GameSession().Disconnect();
    Orders bea(bea_);
    Wait(10);
    Until([&] { return MembersOf(ann_) == 32; });
    Enter(bea_, "bea");
    EXPECT_EQ(bea.Count(EventConstants::OnGameMatchRoomCreateDetsimRoom), 1) << "at once";
    bea_.GameSession().Disconnect();
    ASSERT_TRUE(Result(MatchOf(ann_).CreateDetsimRoomSuccess()));
    Enter(bea_, "bea");
    EXPECT_EQ(bea.Count(EventConstants::OnGameMatchRoomStartGame), 1);
    EXPECT_EQ(MembersOf(bea_), 32);
    EXPECT_TRUE(Result(bea_.GameDataModule->SetGameMatchRoomState()));
    EXPECT_FALSE(RoomOf(bea_)->IsOut);
    bea_.GameSession().Disconnect();
    Enter(bea_, "bea");
    EXPECT_EQ(bea.Count(EventConstants::OnGameMatchRoomStartGame), 1) << "she was in the battle already";

    server_.Advance(TimeSpan::FromMinutes(30));
    EXPECT_FALSE(Result(bea_.GameDataModule->SetGameMatchRoomState())) << "no race lasts so long";
}

// Otherwise the player's client would show the queue for ever.
TEST_F(GameMatchModuleThreads, WhoWaitsNoLongerIsTold) {
    const auto comeBackAfter = [&](double seconds) {
        ann_.GameSession().Disconnect();
        Until([&] {
            bool isGone = false;
            WithPlayer(ann_, [&](Player& player) { isGone = !player.IsInGame(); });
            return isGone;
        });
        Wait(seconds);
        Enter(ann_, "ann");
    };
    ASSERT_TRUE(Result(MatchOf(ann_).StartSingleMatch(Race)));
    comeBackAfter(5);
    EXPECT_NE(RoomOf(ann_), nullptr) << "she still waits";
    comeBackAfter(60);
    EXPECT_EQ(RoomOf(ann_), nullptr);

    // The client of ann believes that there is still a match.
    ann_.GameDataModule->CreateSingleGameMatchRoom(nullptr);
    EXPECT_FALSE(Result(MatchOf(ann_).LeaveMatch()));
    EXPECT_EQ(RoomOf(ann_), nullptr);

    BeginRace({&ann_});
    comeBackAfter(60);
    EXPECT_NE(RoomOf(ann_), nullptr) << "the results read it";

    // A race of which ann never heard.
    ASSERT_TRUE(Result(MatchOf(ann_).StartSingleMatch(Race)));
    ASSERT_TRUE(Result(MatchOf(bea_).StartSingleMatch(Race)));
    ann_.GameSession().Disconnect();
    Wait(10);
    Until([&] { return MembersOf(bea_) == 32; });
    WithPlayer(bea_, [](Player& player) {
        player.Lobby().Get<Gate::Server::MatchRooms>().HasCreatedBattle(player.Id());
    });
    comeBackAfter(60);
    EXPECT_EQ(RoomOf(ann_), nullptr);
}

TEST_F(GameMatchModuleThreads, WhoIsGoneWaitsNoLonger) {
    ASSERT_TRUE(Result(MatchOf(ann_).StartSingleMatch(Race)));
    Join("ann");
    WithPlayer(ann_, [](Player& player) {
        EXPECT_FALSE(player.Lobby().Get<Gate::Server::MatchRooms>().IsWaiting(player.Id()));
    });
}

// A client does not wait either for a server that has begun anew, and knows of no match.
TEST_F(GameMatchModuleThreads, AWaitEndsWithTheServer) {
    std::optional<LobbyServer> server(std::in_place, Settings(folder_ / "players"));
    GoTo(*server);
    KavraClient& cat = Join("cat");
    ASSERT_TRUE(Result(MatchOf(cat).StartSingleMatch(Race)));
    Until([&] { return MembersOf(cat) == 1; });
    server.reset();
    server.emplace(Settings(folder_ / "players"));
    List(*server);
    manager_->ServerList->LoadServerList(Config::ServerListUrl);
    Enter(cat, "cat");
    EXPECT_EQ(RoomOf(cat), nullptr);
    GoTo(server_);
}

TEST_F(GameMatchModuleThreads, TheFirstHumanAsksForThePlaceInTheQueue) {
    Heard<EventConstants::OnGameMatchRoomWaitingDetsim> ann(ann_), bea(bea_);
    EXPECT_TRUE(Result(MatchOf(ann_).GetWaitingRank())) << "without a room";
    for (KavraClient* const client : {&ann_, &bea_})
        ASSERT_TRUE(Result(MatchOf(*client).StartSingleMatch(Race)));
    Until([&] { return MembersOf(ann_) == 2; });
    EXPECT_TRUE(Result(MatchOf(ann_).GetWaitingRank()));
    EXPECT_TRUE(Result(MatchOf(bea_).GetWaitingRank()));
    EXPECT_EQ(ann.Events.size(), 1u);
    EXPECT_EQ(bea.Events.size(), 0u);
}

using Modules::GameDataModule;
TEST_F(GameMatchModuleThreads, AGameAloneHasARoomOfItsOwn) {
    GameDataModule& data = *ann_.GameDataModule;
    const auto maps = MakeRef<Array<std::int32_t>>(1);
    data.CreateSingleGameMatchRoom(maps);
    EXPECT_EQ(data.GameMatchRoom->FixedMap, maps);
    EXPECT_EQ((*data.GameMatchRoom->GameMembers)[0]->Role->name, "ann");
    EXPECT_FALSE(Result(data.SetGameMatchRoomState())) << "the server knows of no battle";
    EXPECT_GE(data.DetsimUUidRandom.View().size(), 6u);
    EXPECT_LE(data.DetsimUUidRandom.View().size(), 8u);
}

template <auto Operation, class... Args>
auto Ask(Args... args) {
    return [=](KavraClient& client) { return (client.GameMatchModule.Get()->*Operation)(args...); };
}

using Modules::GameMatchModule;
INSTANTIATE_TEST_SUITE_P(
    GameMatch, EveryCallThreads,
    testing::Values(Calls{
        {"StartSingle", Ask<&GameMatchModule::StartSingleMatch>(1)},
        {"StartMultiple", Ask<&GameMatchModule::StartMultipleMatch>()},
        {"Created", Ask<&GameMatchModule::CreateDetsimRoomSuccess>()},
        {"GetWaitingRank",
         [](KavraClient& client) {
             client.GameDataModule->CreateSingleGameMatchRoom(nullptr);
             return client.GameMatchModule->GetWaitingRank();
         }},
        {"Leave", Ask<&GameMatchModule::LeaveMatch>()},
        {"Entered", [](KavraClient& client) { return client.GameDataModule->SetGameMatchRoomState(); }},
    }));

}  // namespace
}  // namespace Kavra::Client
