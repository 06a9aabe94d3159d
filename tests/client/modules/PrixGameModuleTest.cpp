#include "client/modules/PrixGameModule.h"
#include "gate/server/MailBox.schema.h"
#include "gate/server/News.h"
#include "protocol/messages/race/Seasons.schema.h"
#include "protocol/messages/shop/Items.schema.h"
#include "tests/client/modules/EveryCall.h"

using namespace Varnis;
using Kavra::Data::Info::GameMode;

namespace Kavra::Client {
namespace {

using Modules::PrixGameModule;

class PrixGameModuleThreads : public LobbyFixture {
protected:
    static constexpr std::int32_t kNoon = 3001;
    static constexpr std::int32_t kLetter = 3;

    Ref<Data::Proto::PrixGameInfo> Cup(std::int32_t id) {
        const auto cups = Result(cups_.GetPrixGameInfo());
        for (const auto& cup : *cups)
            if (cup->TemplateId == id) return cup;
        return nullptr;
    }
    bool MayStart(std::int32_t team, GameMode mode = GameMode::PrixTimingGame) {
        std::int32_t refusal = 200;
        WithPlayer(ann_, [&](Gate::Server::Player& player) {
            player.Lobby().On<Gate::Server::MatchWanted>()(player,
                                                           Gate::Server::MatchWanted{mode, team, refusal});
        });
        return refusal == 200;
    }
    void Race(std::int32_t rank, std::int32_t cup = kNoon) {
        WithPlayer(ann_, [&](Gate::Server::Player& player) {
            const Gate::Server::RaceBegan race{GameMode::PrixTimingGame, {}, cup, {1001}, 32};
            player.Lobby().On<Gate::Server::RaceBegan>()(player, race);
            player.Lobby().On<Gate::Server::RaceOver>()(player, Gate::Server::RaceOver{race, rank});
        });
    }
    std::int64_t Points(std::int32_t cup = kNoon) {
        const auto board = Result(cups_.GetPrixGameRank(cup, 2));
        return board->Count() == 0 ? 0 : (*board)[0]->score;
    }

    KavraClient& ann_ = Join("ann");
    PrixGameModule& cups_ = *ann_.PrixGameModule;
};

TEST_F(PrixGameModuleThreads, AnEntryIsPaidForAndRacedOnce) {
    const auto all = Result(cups_.GetPrixGameInfo());
    ASSERT_EQ(all->Count(), 7);
    EXPECT_EQ((*all)[0]->TemplateId, 1001);
    EXPECT_TRUE(Cup(kNoon)->IsOpen);
    EXPECT_EQ(Cup(kNoon)->RemainCount, 5);
    EXPECT_FALSE(Result(cups_.TryApplyGame(kNoon))) << "without coins";
    EXPECT_FALSE(Result(cups_.TryApplyGame(4)));
    EXPECT_FALSE(MayStart(kNoon));
    Race(1);
    EXPECT_EQ(Points(), 0) << "without an entry";

    Give(ann_, 2, 30);
    EXPECT_TRUE(Result(cups_.TryApplyGame(kNoon)));
    EXPECT_TRUE(Result(cups_.TryApplyGame(kNoon))) << "is entered already, and pays no more";
    EXPECT_EQ(Cup(kNoon)->AttendNum, 0) << "nobody races yet";
    EXPECT_EQ(Cup(kNoon)->RemainCount, 4);
    EXPECT_TRUE(MayStart(kNoon));
    EXPECT_FALSE(MayStart(kNoon, GameMode::REST));
    EXPECT_FALSE(MayStart(1));
    EXPECT_TRUE(MayStart(1, GameMode::REST));
    const int letters = Letters(ann_, kLetter);
    Race(1);
    Race(1);
    EXPECT_EQ(Points(), 100);
    EXPECT_EQ(Letters(ann_, kLetter), letters + 1);
    EXPECT_EQ(Cup(kNoon)->RemainCount, 4);
    EXPECT_FALSE(MayStart(kNoon));
}

TEST_F(PrixGameModuleThreads, TheDayEndsWithPrizes) {
    Give(ann_, 2, 1000);
    for (int i = 0; i < 5; ++i) {
        EXPECT_TRUE(Result(cups_.TryApplyGame(kNoon)));
        EXPECT_NE(Cup(kNoon)->RemainCount, 0) << "paid, and not raced";
        Race(2);
    }
    EXPECT_FALSE(Result(cups_.TryApplyGame(kNoon))) << "five a day";
    EXPECT_EQ(Points(), 350);
    const int letters = Letters(ann_, kLetter);
    server_.Advance(TimeSpan::FromDays(1));
    EXPECT_EQ(Letters(ann_, kLetter), letters + 1);
    EXPECT_EQ(Points(), 0);
    EXPECT_EQ(Cup(kNoon)->RemainCount, 5);
}

TEST_F(PrixGameModuleThreads, EachCupIsOpenAtItsHoursAndSettledInItsTime) {
    enum Ends { Tomorrow, OnMonday, InJune };
    struct Row {
        std::int32_t Id;
        int Hour;  // of this Thursday
        Ends End;
    };
    constexpr Row kCups[] = {{1001, 0, Tomorrow}, {2001, 0, Tomorrow}, {2002, 0, OnMonday}, {2003, 0, InJune},
                             {3021, 0, Tomorrow}, {3001, 8, Tomorrow}, {3011, 16, Tomorrow}};
    constexpr std::int32_t kCoins = 2, kPass = 10;
    Give(ann_, kCoins, 200);
    Give(ann_, kPass, 2);
    server_.Advance(TimeSpan::FromHours(12));
    int hour = 0;
    for (const Row& cup : kCups) {
        SCOPED_TRACE(cup.Id);
        if (cup.Hour > hour) EXPECT_FALSE(Result(cups_.TryApplyGame(cup.Id))) << "too early";
        server_.Advance(TimeSpan::FromHours(cup.Hour - std::exchange(hour, cup.Hour)));
        EXPECT_TRUE(Result(cups_.TryApplyGame(cup.Id)));
        EXPECT_TRUE(MayStart(cup.Id));
        Race(1, cup.Id);
    }
    WithPlayer(ann_, [&](Gate::Server::Player& player) {
        EXPECT_EQ(Gate::Server::Bags::Count(player, kCoins) + Gate::Server::Bags::Count(player, kPass), 0);
    });
    EXPECT_FALSE(Result(cups_.TryApplyGame(kNoon))) << "too late";

    const auto expectBoards = [&](int ended) {
        for (const Row& cup : kCups) {
            EXPECT_EQ(Points(cup.Id), cup.End < ended ? 0 : 100) << cup.Id;
            EXPECT_EQ(Cup(cup.Id)->AttendNum, cup.End < ended ? 0 : 1) << cup.Id;
        }
    };
    expectBoards(Tomorrow);
    const std::pair<int, int> kEnds[] = {{1, 5}, {4, 1}, {12, 1}};  // days from then on, letters
    for (int ended = Tomorrow; const auto& [days, letters] : kEnds) {
        const int before = Letters(ann_, kLetter);
        server_.Advance(TimeSpan::FromDays(days));
        expectBoards(++ended);
        EXPECT_EQ(Letters(ann_, kLetter), before + letters);
    }
}

TEST_F(PrixGameModuleThreads, OneOfTheCupsWithHoursIsAlwaysOpen) {
    for (int hour = 0; hour < 24; ++hour) {
        const int open = Cup(3001)->IsOpen + Cup(3011)->IsOpen + Cup(3021)->IsOpen;
        EXPECT_EQ(open, 1) << hour;
        server_.Advance(TimeSpan::FromHours(1));
    }
}

TEST_F(PrixGameModuleThreads, TheFinalsAskForAScoreAndATicket) {
    EXPECT_FALSE(Result(cups_.GetPrixZTCInfo()));
    // As long as there are no finals, a ticket turns into coins.
    Tables()->GetItemDetail(11)->AutoUse = false;
    Give(ann_, 11, 1);
    Tables()->GetItemDetail(11)->AutoUse = true;
    EXPECT_FALSE(Result(cups_.GetPrixZTCInfo()));
    WithPlayer(ann_, [](Gate::Server::Player& player) {
        player.Get<Data::Proto::QuenRaceInfo>().segmentScore = 850;
    });
    EXPECT_TRUE(Result(cups_.GetPrixZTCInfo()));
}

INSTANTIATE_TEST_SUITE_P(
    PrixGame, EveryCallThreads,
    testing::Values(Calls{
        {"GetPrixGameInfo", [](KavraClient& client) { return client.PrixGameModule->GetPrixGameInfo(); }},
        {"GetPrixGameRank",
         [](KavraClient& client) { return client.PrixGameModule->GetPrixGameRank(1001, 1); }},
        {"TryApplyGame", [](KavraClient& client) { return client.PrixGameModule->TryApplyGame(1001); }},
        {"GetPrixZTCInfo", [](KavraClient& client) { return client.PrixGameModule->GetPrixZTCInfo(); }},
    }));

}  // namespace
}  // namespace Kavra::Client
