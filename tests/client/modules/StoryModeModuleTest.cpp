#include "client/modules/StoryModeModule.h"
#include "framework/core/collections/ArrayOf.h"
#include "gate/server/Flags.h"
#include "gate/server/MailBox.schema.h"
#include "gate/server/News.h"
#include "gate/server/Seasons.h"
#include "protocol/messages/mail/Mails.schema.h"
#include "protocol/messages/race/Seasons.schema.h"
#include "protocol/messages/shop/Items.schema.h"
#include "tests/client/modules/EveryCall.h"

using namespace Varnis;

namespace Kavra::Client {
namespace {

using Modules::StoryModeModule;

class StoryModeModuleThreads : public LobbyFixture {
protected:
    // Tells the server that the course of this place was played.
    void Play(std::int32_t point, double secondsLater = 60) {
        server_.Advance(TimeSpan::FromSeconds(secondsLater));
        WithPlayer(ann_, [&](Gate::Server::Player& player) {
            const std::int32_t map = player.Lobby().Tables().GetStoryLevelPoint(point)->MapId;
            player.Lobby().On<Gate::Server::SingleGameOver>()(player, Gate::Server::SingleGameOver{map, 0});
        });
    }
    bool TakeStars(std::int32_t point, std::initializer_list<std::int32_t> stars) {
        return Result(story_.ReceiveLevelPointStar(point, ArrayOf(stars), 1));
    }
    // Gives all stars of the places before this one.
    static void Earn(Gate::Server::Player& player, std::int32_t end) {
        player.Role->exp = 10'000'000;
        player.Get<Data::Proto::QuenRaceInfo>().segmentScore = 1000;
        for (const auto& [id, point] : player.Lobby().Tables().StoryLevelPointTemplate) {
            if (id >= end) break;
            Gate::Server::Flags::Set(player, Data::GameDataManager::GetStoryLevelIdKey(id), 1);
            for (const std::int32_t star : *point->RewardCond)
                Gate::Server::Flags::Set(player, Data::GameDataManager::GetStoryLevelRewardKey(id, star), 1);
        }
    }
    std::int64_t Count(std::int32_t item) {
        std::int64_t count = 0;
        WithPlayer(ann_,
                   [&](Gate::Server::Player& player) { count = Gate::Server::Bags::Count(player, item); });
        return count;
    }

    KavraClient& ann_ = Join("ann");
    StoryModeModule& story_ = *ann_.StoryModeModule;
};

TEST_F(StoryModeModuleThreads, PointsOpenOneAfterTheOther) {
    EXPECT_TRUE(Result(story_.IsFirstVisitPoint(101)));
    EXPECT_TRUE(Result(story_.VisitPoint(101)));
    EXPECT_FALSE(Result(story_.IsFirstVisitPoint(101)));
    EXPECT_FALSE(Result(story_.VisitPoint(102))) << "closed";

    EXPECT_FALSE(Result(story_.ClearLevelPoint(101, 1))) << "not played";
    Play(101);
    EXPECT_FALSE(TakeStars(101, {1011})) << "not cleared";
    EXPECT_TRUE(Result(story_.ClearLevelPoint(101, 1)));
    EXPECT_TRUE(story_.IsLevelClear(101));
    EXPECT_FALSE(TakeStars(101, {1011, 1021})) << "a star of another point";
    EXPECT_TRUE(TakeStars(101, {1013, 1011}));
    EXPECT_EQ(story_.GetLevelPointStar(101)->ToArray(), (std::vector<std::int32_t>{1011, 1013}));
    EXPECT_FALSE(TakeStars(101, {1012})) << "once for each game";
    EXPECT_TRUE(Result(story_.VisitPoint(102)));
}

TEST_F(StoryModeModuleThreads, EveryMinuteOfAGamePaysAndEveryStarOnce) {
    constexpr std::int64_t game = 9;  // a minute behind the countdown
    Play(101);
    Play(101, 70);
    EXPECT_TRUE(Result(story_.ReceiveLevelPointFailReward(101, 1)));
    EXPECT_FALSE(Result(story_.ReceiveLevelPointFailReward(101, 1)));
    Play(101, 1);
    EXPECT_FALSE(Result(story_.ReceiveLevelPointFailReward(101, 1))) << "nobody is so fast";
    EXPECT_EQ(Count(2), game);
    const auto win = [&] {
        Play(101, 70);
        EXPECT_TRUE(Result(story_.ClearLevelPoint(101, 1)));
        EXPECT_TRUE(TakeStars(101, {1011, 1012, 1013}));
        return Count(2);
    };
    const std::int64_t first = win();
    EXPECT_GT(first, 2 * game);
    EXPECT_EQ(win(), first + game);

    EXPECT_EQ(Result(story_.GetClearMealCount(1)), 3);
    EXPECT_EQ(story_.GetMedalCount(1), 33);
    EXPECT_EQ(story_.GetMedalCount(2), 0);
    EXPECT_FALSE(Result(story_.ReceiveMedalReward(1, 2))) << "needs six stars";
    EXPECT_TRUE(Result(story_.ReceiveMedalReward(1, 1)));
    EXPECT_FALSE(Result(story_.ReceiveMedalReward(1, 1)));
    EXPECT_EQ(Count(2), first + game + 500);
    const auto taken = Result(story_.IsGetdMetdalReward(1));
    EXPECT_EQ(taken->Get("fstoryMedalReward_1"), 1);
    EXPECT_EQ(taken->Get("fstoryMedalReward_2"), 0);
    EXPECT_EQ(Result(story_.IsGetdMetdalReward(2)), nullptr);
}

// For an hour, the player loses at once, again and again, in all places. Then she wins just as quickly.
TEST_F(StoryModeModuleThreads, NobodyGetsMoreThanByRaces) {
    std::int64_t races = 0;
    WithPlayer(ann_, [&](Gate::Server::Player& player) {
        Earn(player, 112);
        // Ten races, in the middle of the field.
        races = 10 * Gate::Server::Seasons::Prize(player.Lobby(), Data::Info::GameMode::REST, 16).Count(2);
    });
    const auto places = Data::GameDataManager::Instance().GetStoryLevel(1)->LevelPoints;
    for (const bool wins : {false, true}) {
        SCOPED_TRACE(wins ? "won" : "lost");
        const std::int64_t before = Count(2);
        constexpr int hour = 3600, game = 30;
        for (int i = 0; i < hour / game; ++i) {
            const std::int32_t place = (*places)[i % places->Count()];
            Play(place, game);
            EXPECT_TRUE(wins ? TakeStars(place, {}) : Result(story_.ReceiveLevelPointFailReward(place, 1)));
        }
        EXPECT_LE(Count(2) - before, races);
    }
}

TEST_F(StoryModeModuleThreads, TheEndBringsALetterAndAllStarsALineMore) {
    constexpr std::int32_t end = 12, line = 11;
    WithPlayer(ann_, [](Gate::Server::Player& player) { Earn(player, 111); });
    for (int game = 0; game < 2; ++game) {
        Play(111);
        EXPECT_TRUE(Result(story_.ClearLevelPoint(111, 1)));
        EXPECT_TRUE(TakeStars(111, {1111}));
        EXPECT_EQ(Letters(ann_, end), 1);
        EXPECT_EQ(Letters(ann_, line), 0);
    }
    WithPlayer(ann_, [](Gate::Server::Player& player) { Earn(player, 112); });
    EXPECT_EQ(Letters(ann_, end), 1);
    EXPECT_EQ(Letters(ann_, line), 1);
    // A player who got so far before there were letters finds them at the next login.
    WithPlayer(ann_, [](Gate::Server::Player& player) {
        for (const char* const letter : {"fstoryLetter_11", "fstoryLetter_12"})
            Gate::Server::Flags::Set(player, letter, 0);
    });
    for (int day = 0; day < 2; ++day) {
        ann_.Disconnect();
        Enter(ann_, "ann");
        EXPECT_EQ(Letters(ann_, end), 2);
        EXPECT_EQ(Letters(ann_, line), 2);
    }
}

template <auto Operation, class... Args>
auto Ask(Args... args) {
    return [=](KavraClient& client) { return (client.StoryModeModule.Get()->*Operation)(args...); };
}

INSTANTIATE_TEST_SUITE_P(
    Story, EveryCallThreads,
    testing::Values(Calls{
        {"RefreshLevelData", Ask<&StoryModeModule::RefreshLevelData>(1)},
        {"VisitPoint", Ask<&StoryModeModule::VisitPoint>(101)},
        {"IsFirstVisitPoint", Ask<&StoryModeModule::IsFirstVisitPoint>(101)},
        {"ReceiveMedalReward", Ask<&StoryModeModule::ReceiveMedalReward>(1, 1)},
        {"IsGetdMetdalReward", Ask<&StoryModeModule::IsGetdMetdalReward>(1)},
        {"GetClearMealCount", Ask<&StoryModeModule::GetClearMealCount>(1)},
        {"ReceiveLevelPointStar", Ask<&StoryModeModule::ReceiveLevelPointStar>(101, nullptr, 1)},
        {"ReceiveLevelPointFailReward", Ask<&StoryModeModule::ReceiveLevelPointFailReward>(101, 1)},
        {"ClearLevelPoint", Ask<&StoryModeModule::ClearLevelPoint>(101, 1)},
    }));

}  // namespace
}  // namespace Kavra::Client
