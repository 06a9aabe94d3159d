#include "client/modules/StoryModeModule.h"
#include "framework/core/collections/ArrayOf.h"
#include "gate/server/News.h"
#include "protocol/messages/shop/Items.schema.h"
#include "tests/client/modules/EveryCall.h"

using namespace Varnis;

namespace Kavra::Client {
namespace {

using Modules::StoryModeModule;

class StoryModeModuleThreads : public LobbyFixture {
protected:
    // The course of this place.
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

TEST_F(StoryModeModuleThreads, EveryGamePaysAndEveryStarOnce) {
    const std::int64_t game = 30;
    Play(101);
    EXPECT_TRUE(Result(story_.ReceiveLevelPointFailReward(101, 1)));
    EXPECT_FALSE(Result(story_.ReceiveLevelPointFailReward(101, 1)));
    Play(101, 1);
    EXPECT_FALSE(Result(story_.ReceiveLevelPointFailReward(101, 1))) << "nobody is so fast";
    EXPECT_EQ(Count(2), game);
    const auto win = [&] {
        Play(101);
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
