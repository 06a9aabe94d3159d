#include "client/modules/MatchModule.h"
#include "gate/server/Matches.h"
#include "gate/server/News.h"
#include "protocol/messages/race/Seasons.schema.h"
#include "tests/client/modules/MatchFixture.h"

using namespace Varnis;
using namespace Kavra::Data::Info;

namespace Kavra::Client {
namespace {

using Gate::Server::Player;
using Modules::MatchModule;

class MatchModuleThreads : public MatchFixture {
protected:
    KavraClient& ann_ = Join("ann");
    KavraClient& bea_ = Join("bea");
    MatchModule& match_ = *ann_.MatchModule;
};

TEST_F(MatchModuleThreads, TheServerTimesWhoRunsAlone) {
    constexpr std::int32_t map = 1001;
    std::vector<std::int64_t> times;
    // As the service that keeps the best times does.
    WithPlayer(ann_, [&](Player& player) {
        player.Lobby().On<Gate::Server::SingleGameOver>().Add(
            [&](Player&, const Gate::Server::SingleGameOver& game) { times.push_back(game.Milliseconds); });
    });
    const auto hasBest = [&](KavraClient& client, std::int64_t time) {
        WithPlayer(client, [&](Player& player) {
            player.Get<Data::Proto::QuenRaceInfo>().TimeTrial->TimeTrialResult->Put(map, time);
        });
    };
    const auto run = [&](double seconds) {
        EXPECT_EQ(Result(match_.C2S_ClientSingleGameRequest(true, map, 0)), 200);
        Wait(seconds);
        EXPECT_EQ(Result(match_.C2S_ClientSingleGameRequest(false, map, 5)), 200);
        return match_.TitleIndex;
    };
    hasBest(ann_, 50'000);
    hasBest(bea_, 30'000);
    EXPECT_EQ(run(60), 2);
    EXPECT_EQ(match_.CostTime, 60'000);
    EXPECT_EQ(run(40), 0);
    EXPECT_EQ(run(20), 1);
    EXPECT_EQ(Result(match_.C2S_ClientSingleGameRequest(false, map, 5)), 200) << "a story has no start";
    EXPECT_EQ(match_.CostTime, 0);
    EXPECT_EQ(match_.TitleIndex, 2);
    match_.CostTime = 7;
    EXPECT_EQ(Result(match_.C2S_ClientSingleGameRequest(true, 99, 0)), 500);
    EXPECT_EQ(match_.CostTime, 7);
    WithPlayer(ann_, [&](Player&) {
        EXPECT_EQ(times, (std::vector<std::int64_t>{60'000, 40'000, 20'000, 0}));
    });
}

TEST_F(MatchModuleThreads, RunnersCallToEachOther) {
    Heard<EventConstants::OnRoomChat> ann(ann_);
    EXPECT_EQ(Result(match_.C2S_CLRaceChatReq(0, 1)), 500) << "she does not race";
    BeginRace({&ann_, &bea_});
    EXPECT_EQ(Result(match_.C2S_CLRaceChatReq(1, 1)), 500) << "that is no picture";
    EXPECT_EQ(Result(match_.C2S_CLRaceChatReq(0, 2)), 200);
    EXPECT_EQ(ann.Events.size(), 1u) << "she sees it too";
    Until([&] { return bea_.MatchModule->RaceChatIndex == 2; });
    EXPECT_EQ(bea_.MatchModule->RaceChatRoleId, ann_.CharacterModule->GetDigitId());

    EXPECT_EQ(Result(bea_.MatchModule->C2S_ClientLeaveRoomRequest()), 200);
    EXPECT_EQ(Result(bea_.MatchModule->C2S_ClientLeaveRoomRequest()), 500);
    EXPECT_EQ(Result(bea_.MatchModule->C2S_CLRaceChatReq(0, 2)), 500);
    EXPECT_NE(RoomOf(bea_), nullptr) << "the results read it";
    WithPlayer(bea_,
               [](Player& player) { EXPECT_EQ(Gate::Server::Matches::StateOf(player), PlayerState::Empty); });
}

TEST_F(MatchModuleThreads, AMatchAloneNeedsNoTeam) {
    EXPECT_EQ(Result(match_.C2S_ClientSingleMatchRequest(true)), 200);
    EXPECT_EQ(MembersOf(ann_), 1);
    EXPECT_EQ(Result(match_.C2S_ClientCancelMatchRequest()), 200);
    EXPECT_EQ(RoomOf(ann_), nullptr);
    EXPECT_EQ(Result(match_.C2S_ClientCancelMatchRequest()), 500);
    EXPECT_EQ(Result(match_.C2S_ClientSingleMatchRequest(true)), 200);
    Wait(2);
    Until([&] { return MembersOf(ann_) == 8; });
    EXPECT_EQ(Result(match_.C2S_CreateDetsiRoomSuccess(RoomOf(ann_)->RoomId)), 200);
}

template <auto Operation, class... Args>
auto Ask(Args... args) {
    return [=](KavraClient& client) { return (client.MatchModule.Get()->*Operation)(args...); };
}

INSTANTIATE_TEST_SUITE_P(Match, EveryCallThreads,
                         testing::Values(Calls{
                             {"PlayAlone", Ask<&MatchModule::C2S_ClientSingleGameRequest>(true, 1001, 0)},
                             {"Created", Ask<&MatchModule::C2S_CreateDetsiRoomSuccess>("1")},
                             {"EnterAlone", Ask<&MatchModule::C2S_ClientSingleMatchRequest>(false)},
                             {"LeaveRoom", Ask<&MatchModule::C2S_ClientLeaveRoomRequest>()},
                             {"Cancel", Ask<&MatchModule::C2S_ClientCancelMatchRequest>()},
                             {"Call", Ask<&MatchModule::C2S_CLRaceChatReq>(0, 1)},
                         }));

}  // namespace
}  // namespace Kavra::Client
