#include "client/modules/MatchModule.h"
#include "client/modules/RaceModule.h"
#include "client/modules/RankModule.h"
#include "gate/server/Matches.h"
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

// Seconds from when the course is there until "Go".
constexpr double kToGo = 8;
constexpr std::int32_t kCourse = 1003;  // 61 m, and 60 s of time

TEST_F(MatchModuleThreads, TheServerTimesWhoRunsAlone) {
    const auto hasBest = [&](KavraClient& client, std::int64_t time) {
        WithPlayer(client, [&](Player& player) {
            player.Get<Data::Proto::QuenRaceInfo>().TimeTrial->TimeTrialResult->Put(kCourse, time);
        });
    };
    const auto run = [&](double seconds) {
        EXPECT_EQ(Result(match_.C2S_ClientSingleGameRequest(true, kCourse, 0)), 200);
        EXPECT_EQ(match_.TitleIndex, 2) << "she has not arrived yet";
        Wait(kToGo + seconds);
        EXPECT_EQ(Result(match_.C2S_ClientSingleGameRequest(false, kCourse, 5)), 200);
        return match_.TitleIndex;
    };
    hasBest(ann_, 50'000);
    hasBest(bea_, 30'000);
    EXPECT_EQ(run(55), 2);
    EXPECT_EQ(match_.CostTime, 55'000);
    EXPECT_EQ(run(40), 0);
    EXPECT_EQ(run(20), 1);
    EXPECT_EQ(Result(match_.C2S_ClientSingleGameRequest(false, kCourse, 5)), 200)
        << "she has arrived already";
    EXPECT_EQ(match_.CostTime, 0);
    EXPECT_EQ(match_.TitleIndex, 2);
    match_.CostTime = 7;
    EXPECT_EQ(Result(match_.C2S_ClientSingleGameRequest(true, 99, 0)), 500);
    EXPECT_EQ(match_.CostTime, 7);

    EXPECT_EQ(Result(match_.C2S_ClientSingleGameRequest(true, kCourse, 0)), 200);
    Wait(kToGo + 10);
    server_.Change([](LobbyServer::Rules& rules) { rules.GameCode = 500; });
    EXPECT_EQ(Result(match_.C2S_ClientSingleGameRequest(false, kCourse, 10'000)), 500);
    EXPECT_EQ(match_.TitleIndex, 2) << "nobody has heard of it";
}

// What a client claims, and what the board shows of it in the end; 0 for nothing.
struct Claim {
    const char* Name;
    std::int32_t Start;  // the course, or 0 for none
    double Seconds;      // until its end is told
    std::int64_t Told;   // in milliseconds
    std::int64_t Kept;
};

TEST_F(MatchModuleThreads, NobodyGetsATimeThatHeDidNotRun) {
    const Claim claims[] = {
        {"before Go", kCourse, 5, 11'000, 0},
        {"faster than a runner at top speed", kCourse, kToGo + 4.3, 11'000, 0},
        {"without a start", 0, kToGo + 20, 20'000, 0},
        {"another course", 1004, kToGo + 20, 20'000, 0},
        {"stands still until the time is up", kCourse, kToGo + 60, 60'000, 0},
        {"the same by her own clock", kCourse, kToGo + 59.9, 60'000, 0},
        {"in the last second", kCourse, kToGo + 59.5, 59'500, 59'500},
        {"the story on the course of a trial that she left", kCourse, kToGo + 20, 0, 0},
        {"less than has passed", kCourse, kToGo + 20, 5, 20'000},
        {"her start was late on its way", kCourse, kToGo + 10.8, 10'940, 10'940},
    };
    for (const Claim& claim : claims) {
        SCOPED_TRACE(claim.Name);
        if (claim.Start != 0)
            EXPECT_EQ(Result(match_.C2S_ClientSingleGameRequest(true, claim.Start, 0)), 200);
        Wait(claim.Seconds);
        EXPECT_EQ(Result(match_.C2S_ClientSingleGameRequest(false, kCourse, claim.Told)), 200);
        Result(ann_.RankModule->SubmitTimingRaceScore(1, kCourse));
        EXPECT_EQ(match_.TitleIndex, claim.Kept == 0 ? 2 : 1);
        EXPECT_EQ(Result(bea_.RankModule->GetTimeRank(kCourse)), 200);
        const auto& board = *bea_.RankModule->TimeRank->Get(kCourse);
        ASSERT_EQ(board.Count(), claim.Kept == 0 ? 0 : 1);
        if (claim.Kept == 0) continue;
        EXPECT_EQ(board[0]->score, claim.Kept);
        EXPECT_EQ(ann_.RaceModule->RaceInfo->TimeTrial->TimeTrialResult->Get(kCourse), claim.Kept);
        EXPECT_EQ(match_.CostTime, claim.Kept);
        WithPlayer(ann_, [](Player& player) {
            player.Get<Data::Proto::QuenRaceInfo>().TimeTrial->TimeTrialResult->Clear();
        });
    }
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
